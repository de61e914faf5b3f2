/*
 * Turns a prompt and its settings into the source of a one-node workflow, and derives a name and a
 * title from free text. The source passes through the edit functions field by field, each taking
 * the text that the one before returned.
 */
import { addNode, renameNode, setNodeField, setWorkflowField } from './edit-definition'
import type { WorkflowAgentPermission, WorkflowAgentProvider } from './workflow-records'

/** What one agent is to do, and when. */
export interface AgentTask {
  description: string
  schedule: string | null
  provider: WorkflowAgentProvider
  permission: WorkflowAgentPermission
  prompt: string
  /** Empty for the agent's own choice. */
  model: string
}

/** A definition with one node. */
export function agentTaskSource(task: AgentTask): string {
  let source = setWorkflowField('version: 1\n', 'description', task.description.trim())
  source = setWorkflowField(source, 'schedule', task.schedule)
  const added = addNode(source, 'agent', null)
  source = setNodeField(added.source, added.id, 'provider', task.provider)
  source = setNodeField(source, added.id, 'permission', task.permission)
  source = setNodeField(source, added.id, 'prompt', task.prompt.trim())
  source = setNodeField(source, added.id, 'model', task.model)
  // Comes last, because `added.id` is the node's name until then.
  return renameNode(source, added.id, 'task')
}

/**
 * Anything but a-z and digits separates words. A name under three characters gives way to the
 * fallback: "ab" does, "ab c" becomes "ab-c".
 */
export function suggestWorkflowName(text: string): string {
  const words = text.toLowerCase().match(/[a-z0-9]+/g) ?? []
  const name = words.slice(0, 4).join('-')
  return name.length >= 3 ? name.slice(0, 40) : 'agent-task'
}

const TITLE_LENGTH = 80

export function firstLineTitle(text: string): string {
  const line = text.trim().split('\n')[0]!.trim()
  // 81 characters become 79 and the ellipsis, so 80 is never exceeded.
  return line.length > TITLE_LENGTH ? `${line.slice(0, TITLE_LENGTH - 1)}…` : line
}
