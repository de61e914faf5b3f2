/*
 * Chooses the translated words for statuses, triggers and reasons for attention. Node and one-off
 * labels fall back on the run status label, so that a status reads the same in each of them.
 */
import type {
  OnceRequest,
  WorkflowNodeStatus,
  WorkflowRun,
  WorkflowRunStatus,
  WorkflowSummary,
} from '../../../../domain/workflows/workflow-records'
import { t } from '../../../../locales/i18n'

export function workflowStatusLabel(status: WorkflowRunStatus): string {
  return t(`workflows.status.${status}`)
}

export function workflowNodeStatusLabel(status: WorkflowNodeStatus): string {
  // This status is spelled differently from its translation key, so the key cannot be built from
  // it.
  return status === 'upstream_failed' ? t('workflows.status.upstreamFailed') : workflowStatusLabel(status)
}

/** What has started the run. */
export function workflowTriggerLabel({ trigger, origin }: Pick<WorkflowRun, 'trigger' | 'origin'>): string {
  switch (trigger) {
    case 'schedule':
      return t('workflows.trigger.scheduled')
    case 'catchup':
      return t('workflows.trigger.catchup')
    case 'once':
      return t('workflows.trigger.once')
    case 'manual':
      return t(origin === 'mcp' ? 'workflows.trigger.manualAgent' : 'workflows.trigger.manual')
  }
}

type Attention = Pick<WorkflowSummary, 'valid' | 'approval' | 'enableRequested' | 'failedRuns'>

/**
 * The first reason that holds is told. Failed runs come last and untested, so this is meant for a
 * workflow that does want attention.
 */
export function workflowAttentionText(workflow: Attention): string {
  if (!workflow.valid) return t('workflows.attention.invalid')
  if (isAwaitingApproval(workflow)) return t('workflows.attention.approval')
  return t('workflows.attention.failedRuns', { count: workflow.failedRuns })
}

/**
 * Either is enough: an unchanged definition can still wait for a requested enabling.
 */
export function isAwaitingApproval({
  approval,
  enableRequested,
}: Pick<WorkflowSummary, 'approval' | 'enableRequested'>): boolean {
  return approval === 'pending' || enableRequested
}

export function oneOffRunStatusText({ run, status }: Pick<OnceRequest, 'run' | 'status'>): string {
  // Once there is a run, its own status counts, whatever the request says.
  if (run) return workflowStatusLabel(run.status)
  if (status === 'cancelled') return t('workflows.once.cancelled')
  return t(status === 'failed' ? 'workflows.once.didNotStart' : 'workflows.once.started')
}
