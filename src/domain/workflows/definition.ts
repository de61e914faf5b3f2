import type { WorkflowAgentPermission, WorkflowAgentProvider, WorkflowNodeKind } from './workflow-records'

export interface WorkflowTimes {
  /** A cron text. */
  schedule: string | null
  /** What becomes of the times that passed while the service was off. */
  catchup: Catchup
}

/** A definition that has been checked. */
export interface WorkflowDefinition extends WorkflowTimes {
  description: string
  shellEnv: ShellEnvironment
  /** How long the records of a run are kept. */
  retentionMs: number
  /** Default values. */
  params: Record<string, unknown>
  nodes: DefinedNode[]
}

export const DEFAULT_RETENTION = '14d'

export const CATCHUPS = ['latest', 'none', 'all'] as const
export type Catchup = (typeof CATCHUPS)[number]

/** The variables of a login shell, with or without the PATH that only an interactive one has. */
export const SHELL_ENVIRONMENTS = ['interactive', 'login'] as const
export type ShellEnvironment = (typeof SHELL_ENVIRONMENTS)[number]

export const BUILTINS = ['quillfen.workspaces', 'quillfen.agent_history'] as const

export type DefinedNode = {
  id: string
  needs: string[]
  /** Without them, the outputs of the nodes that it needs. */
  inputs: Record<string, unknown> | undefined
  timeoutMs: number
  retries: number
  /** The label of a workspace, or a path. Without both, the run's own folder. */
  workspace: string | undefined
  cwd: string | undefined
} & NodeTask

export type NodeTask =
  | {
      kind: 'agent'
      provider: WorkflowAgentProvider
      permission: WorkflowAgentPermission
      prompt: string
      model: string | undefined
    }
  | { kind: 'shell'; run: string; interpreter: string | undefined }
  | { kind: 'builtin'; builtin: (typeof BUILTINS)[number]; sinceMs: number }

export function nodeKind(node: Record<string, unknown>): WorkflowNodeKind {
  if ('agent' in node) return 'agent'
  return 'builtin' in node ? 'builtin' : 'shell'
}
