/*
 * Reads the definition's text into a workflow and shows it as a graph, together with the form of
 * the selected step, or that of the whole workflow when none is selected. Edits from the add
 * buttons and from both forms meet in apply, which runs them on the text and hands the result to
 * onChange; the new source is then read again and drawn. Kept here are only the selected id and
 * the last edit's error, while the issues come from the validation hook.
 */
import { Bot, SquareTerminal, Workflow } from 'lucide-react'
import { useMemo, useState } from 'react'
import { readWorkflow } from '../../../../domain/workflows/definition-form'
import { addNode } from '../../../../domain/workflows/edit-definition'
import type { WorkflowNodeKind } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { WorkflowGraph } from '../graph/workflow-graph'
import { WorkflowIssueList } from '../pieces/workflow-issue-list'
import { WorkflowNotice } from '../pieces/workflow-notice'
import { editFailureText } from './edit-failure-text'
import type { ApplyEdit, EditedDefinition } from './edited-definition'
import { useWorkflowValidation } from './use-workflow-validation'
import { graphFromWorkflow } from './workflow-graph-nodes'
import { WorkflowSettingsInspector } from './workflow-settings-inspector'
import { WorkflowStepInspector } from './workflow-step-inspector'
import './workflow-visual-editor.css'

const KINDS = [
  ['agent', Bot],
  ['shell', SquareTerminal],
  ['builtin', Workflow],
] as const

/** Shows a definition as a graph with forms. Its text stays the only record. */
export function WorkflowVisualEditor({ name, source, onChange }: EditedDefinition) {
  const { t } = useTranslator()
  const workflow = useMemo(() => readWorkflow(source), [source])
  const graph = useMemo(() => workflow && graphFromWorkflow(workflow), [workflow])
  const validation = useWorkflowValidation(name, source)
  const [selectedId, select] = useState<string | null>(null)
  const [error, setError] = useState<string | null>(null)
  // This return has to stay below the hooks, which React needs in the same order on each render.
  // The selection also outlasts a text that cannot be read, and holds again once it can.
  if (!workflow || !graph) {
    return <WorkflowNotice tone="warning">{t('workflows.editor.syntaxError')}</WorkflowNotice>
  }

  const { nodes } = workflow
  // It is -1 when nothing is selected or the selected id has gone from the text. Then selected is
  // undefined, and the form for the whole workflow appears.
  const place = nodes.findIndex(({ id }) => id === selectedId)
  const selected = nodes[place]
  // The edit gets the source of this render. Two calls before the next render would start from the
  // same text, and the later one would undo the earlier, so changes that belong together go into
  // one edit.
  const apply: ApplyEdit = edit => {
    try {
      // The edit runs before onChange is called, so one that throws leaves the text as it was.
      onChange(edit(source))
      setError(null)
      return true
    } catch (failure) {
      setError(editFailureText(failure))
      return false
    }
  }
  const add = (kind: WorkflowNodeKind) =>
    apply(text => {
      // The new step follows the selected one, or else the last: with a, b and c it is a if a is
      // selected, and c if none is. Null is passed when there are no steps yet.
      const added = addNode(text, kind, (selected ?? nodes.at(-1))?.id ?? null)
      // Reached only when addNode has not thrown, so a refused step leaves the selection alone.
      select(added.id)
      return added.source
    })

  return (
    <div className="workflow-visual-editor">
      <div className="workflow-canvas">
        <div className="workflow-canvas-bar">
          <span>
            {selected
              ? t('workflows.editor.addAfter', { step: selected.id })
              : t(nodes.length > 0 ? 'workflows.editor.addAfterLast' : 'workflows.editor.addFirst')}
          </span>
          <div>
            {KINDS.map(([kind, Icon]) => (
              <button key={kind} type="button" className="button" onClick={() => add(kind)}>
                <Icon />
                {t(`workflows.editor.kinds.${kind}`)}
              </button>
            ))}
          </div>
        </div>
        {nodes.length > 0 ? (
          <WorkflowGraph
            graph={graph}
            selected={selected?.id}
            onSelect={select}
            onClear={() => select(null)}
          />
        ) : (
          <p className="workflows-empty">{t('workflows.editor.noSteps')}</p>
        )}
        <WorkflowIssueList issues={validation?.issues ?? []} />
      </div>
      {/* Another step begins at its top, and keeps its place when it is renamed. */}
      <div key={place} className="workflow-inspector">
        {error !== null && <WorkflowNotice tone="error">{error}</WorkflowNotice>}
        {selected ? (
          <WorkflowStepInspector
            workflow={workflow}
            node={selected}
            apply={apply}
            onRenamed={select}
            onRemoved={() => select(null)}
          />
        ) : (
          <WorkflowSettingsInspector workflow={workflow} apply={apply} />
        )}
      </div>
    </div>
  )
}
