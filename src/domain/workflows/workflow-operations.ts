import type {
  AgentConversationList,
  AgentModelList,
  OnceList,
  OnceRequest,
  WorkflowAgentProvider,
  WorkflowDetail,
  WorkflowList,
  WorkflowLogPage,
  WorkflowNodeIO,
  WorkflowRun,
  WorkflowSaveResult,
  WorkflowValidation,
  WorkflowWorkspaceList,
} from './workflow-records'

export const WORKFLOW_ACTIONS = [
  'list',
  'get',
  'validate',
  'save',
  'delete',
  'set_enabled',
  'approve',
  'run_start',
  'run_list',
  'run_get',
  'run_logs',
  'run_output',
  'run_cancel',
  'run_acknowledge',
  'once_create',
  'once_list',
  'once_cancel',
  'once_delete',
  'context_workspaces',
  'context_agent_history',
  'context_agent_models',
] as const satisfies (keyof WorkflowOperations)[]

/** What the service does with its workflows, for people and for agents. */
export interface WorkflowOperations {
  list(): WorkflowList
  get(given: { name: string }): WorkflowDetail
  validate(given: { name: string; source: string }): WorkflowValidation
  /** A change names the revision that it was made from. Bad content is no failure: the reply has its issues. */
  save(
    given: { name: string; source: string } & ({ create: true } | { baseRevision: string }),
  ): WorkflowSaveResult
  delete(given: { name: string }): object
  set_enabled(given: { name: string; enabled: boolean }): WorkflowDetail
  approve(given: { name: string; revision: string }): WorkflowDetail
  /** `only` names nodes that run again with all that follow them; the others' outputs come from the run `fromRun`. */
  run_start(given: {
    name: string
    params?: Record<string, unknown>
    only?: string[]
    fromRun?: string
  }): WorkflowRun
  /** Newest first. */
  run_list(given: { name?: string; status?: 'failed'; limit?: number }): { runs: WorkflowRun[] }
  run_get(given: { runId: string; acknowledge?: boolean }): WorkflowRun
  run_logs(given: { runId: string; node: string; offset?: number; limit?: number }): WorkflowLogPage
  run_output(given: { runId: string; node: string }): WorkflowNodeIO
  run_cancel(given: { runId: string }): object
  run_acknowledge(): object
  /** `nodes` is a mapping as in a definition. */
  once_create(given: { title: string; runAt: string; nodes: Record<string, unknown> }): OnceRequest
  once_list(): OnceList
  once_cancel(given: { id: string }): object
  once_delete(given: { id: string }): object
  context_workspaces(): WorkflowWorkspaceList
  context_agent_history(given: { since?: string }): AgentConversationList
  context_agent_models(given: { provider: WorkflowAgentProvider }): AgentModelList
}

export type WorkflowAction = keyof WorkflowOperations

export function isWorkflowAction(value: unknown): value is WorkflowAction {
  return WORKFLOW_ACTIONS.some(action => action === value)
}

/** One operation, with the types of its own arguments and reply. */
export type CallWorkflow = <Action extends WorkflowAction>(
  action: Action,
  ...given: Parameters<WorkflowOperations[Action]>
) => Promise<ReturnType<WorkflowOperations[Action]>>
