import type { WorkflowRun } from '../../domain/workflows/workflow-records'

export interface StoredRun extends WorkflowRun {
  retentionMs: number
  /** The time of the schedule that it stands for. */
  scheduledFor?: string
}

/** What is kept in memory of every run. */
export type RunSummary = Omit<StoredRun, 'graph' | 'nodes' | 'params' | 'only'>
