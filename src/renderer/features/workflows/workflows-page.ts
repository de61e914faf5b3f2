import type { WorkflowTab } from './workflow/workflow-page'

/** What the workflows window shows beside its navigation. */
export type WorkflowsPage =
  | { kind: 'new' }
  | { kind: 'runs' }
  | { kind: 'once' }
  | { kind: 'workflow'; name: string; tab: WorkflowTab; failure?: string }
  | { kind: 'run'; runId: string }
