import type { DefinitionFault, FaultValues } from './definition-faults'

/** What the service tells of a machine's workflows. Times are ISO 8601; null stands where there is no value. */

/** A window draws a line from each step to all that need it. */
export const MOST_STEPS = 200
/** That are listed at once. */
export const MOST_RUNS = 200

export type WorkflowNodeKind = 'agent' | 'shell' | 'builtin'

export const WORKFLOW_AGENT_PROVIDERS = ['claude', 'codex', 'agy'] as const
export type WorkflowAgentProvider = (typeof WORKFLOW_AGENT_PROVIDERS)[number]

export const WORKFLOW_AGENT_PERMISSIONS = ['read-only', 'workspace-write', 'full'] as const
export type WorkflowAgentPermission = (typeof WORKFLOW_AGENT_PERMISSIONS)[number]

export type WorkflowRunStatus =
  'queued' | 'running' | 'success' | 'failed' | 'cancelled' | 'skipped' | 'interrupted'

export type WorkflowNodeStatus = WorkflowRunStatus | 'upstream_failed'

export type WorkflowTrigger = 'schedule' | 'catchup' | 'once' | 'manual'

/** An agent is "mcp". */
export type WorkflowOrigin = 'ui' | 'mcp'

export interface WorkflowIssue {
  /** Such as "nodes.fetch.timeout", or empty. */
  path: string
  /** One sentence, in English. */
  message: string
  /** The same for the catalogs. Older services do not name it. */
  fault?: DefinitionFault
  values?: FaultValues
}

export interface WorkflowGraphNode {
  id: string
  kind: WorkflowNodeKind
  needs: string[]
  /** One line. */
  detail: string
}

export interface WorkflowValidation {
  valid: boolean
  /** Also of a faulty definition, as far as it can be read. */
  graph: WorkflowGraphNode[]
  issues: WorkflowIssue[]
}

export interface WorkflowLastRun {
  id: string
  status: WorkflowRunStatus
  createdAt: string
  error?: string
}

export interface WorkflowSummary {
  name: string
  valid: boolean
  enabled: boolean
  approvedSchedule: string | null
  /** The run in progress. */
  running: { id: string } | null
  lastRun: WorkflowLastRun | null
  attention: boolean
  failedRuns: number
  approval: 'pending' | null
  enableRequested: boolean
}

export interface WorkflowList {
  workflows: WorkflowSummary[]
  attention: number
  definitionsDirectory: string
}

export interface WorkflowDetail extends WorkflowSummary {
  description: string
  nextRunAt: string | null
  revision: string
  manualSuccess: boolean
  /** As parsed, also where it is faulty. Null when its text is no YAML mapping. */
  definition: { params?: unknown; [key: string]: unknown } | null
  source: string
  approvedSource: string | null
  path: string
  warnings: string[]
}

export interface WorkflowSaveResult {
  saved: boolean
  issues: WorkflowIssue[]
  message?: string
}

export interface WorkflowRunNode {
  id: string
  status: WorkflowNodeStatus
  attempts: number
  exitCode: number | null
  startedAt: string | null
  finishedAt: string | null
  error?: string
  agentSessionId?: string
  agentProvider?: WorkflowAgentProvider
  /** The run whose output this node took over. */
  reusedFrom?: string
}

export interface WorkflowRun {
  id: string
  /** Empty for a one-time request, which has a title. */
  workflow: string
  title?: string
  status: WorkflowRunStatus
  trigger: WorkflowTrigger
  origin: WorkflowOrigin
  createdAt: string
  finishedAt: string | null
  revision: string
  /** Empty for a whole run. */
  only: string[]
  params: Record<string, unknown>
  error?: string
  graph: WorkflowGraphNode[]
  nodes: WorkflowRunNode[]
  needsAttention: boolean
}

export interface WorkflowLogPage {
  text: string
  /** In bytes, as the size. */
  nextOffset: number
  size: number
  finished: boolean
}

export interface WorkflowNodeIO {
  input: unknown
  output: unknown
}

export interface OnceRequest {
  id: string
  runAt: string
  origin: WorkflowOrigin
  title: string
  graph: WorkflowGraphNode[]
  runId?: string
  run?: WorkflowLastRun
  status: 'scheduled' | 'started' | 'cancelled' | 'failed'
  error?: string
  closedAt?: string
}

export interface OnceList {
  scheduled: OnceRequest[]
  /** Newest first. */
  history: OnceRequest[]
}

export interface WorkflowWorkspaceList {
  workspaces: { id: string; label: string }[]
}

export interface AgentConversationList {
  conversations: {
    provider: string
    sessionId: string
    title: string
    lastActiveAt: string
    folder: string
  }[]
}

export interface AgentModelList {
  models: { id: string; name: string; description?: string }[]
  source: string
  fetchedAt?: string
}
