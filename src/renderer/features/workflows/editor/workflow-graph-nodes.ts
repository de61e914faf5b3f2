/*
 * Turns the steps of a parsed workflow into nodes for the graph, each described in one line from
 * its own fields.
 */
import type { WorkflowForm, WorkflowNodeForm } from '../../../../domain/workflows/definition-form'
import type { WorkflowGraphNode } from '../../../../domain/workflows/workflow-records'
import { t } from '../../../../locales/i18n'

export function graphFromWorkflow({ nodes }: WorkflowForm): WorkflowGraphNode[] {
  return nodes.map(node => ({ id: node.id, kind: node.kind, needs: node.needs, detail: describeNode(node) }))
}

/** In one line. */
export function describeNode(node: WorkflowNodeForm): string {
  switch (node.kind) {
    case 'agent':
      return (
        firstLine(node.prompt) || t('workflows.editor.describe.agentNoPrompt', { provider: node.provider })
      )
    case 'builtin':
      if (node.builtin !== 'quillfen.agent_history') return t('workflows.editor.describe.workspaces')
      // An empty period reads as 24h, as it does in the step's form.
      return t('workflows.editor.describe.agentHistory', { period: node.since || '24h' })
    case 'shell':
      // The interpreter node with the command run() gives "node: run()"; without an interpreter
      // the command stands alone.
      return (node.interpreter && `${node.interpreter}: `) + firstLine(node.run)
  }
}

/**
 * Trimming before the split keeps leading blank lines from giving an empty description. A split by
 * a line break has at least one part, so the first exists.
 */
function firstLine(text: string): string {
  return text.trim().split('\n')[0]!.trim()
}
