/*
 * Lists a workflow's schedule, next run, last run and revision. All of it comes from the given
 * detail and nothing is kept here, so the facts change only when the page passes a newer one. The
 * schedule and the times go through the shared wording functions.
 */
import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import type { WorkflowDetail } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { WorkflowStatusIcon } from '../pieces/workflow-status-icon'
import { describeSchedule } from '../words/schedule-words'
import { workflowStatusLabel } from '../words/status-words'
import { formatRunTime } from '../words/time-words'
import './workflow-facts.css'

interface WorkflowFactsProps {
  detail: WorkflowDetail
  /**
   * Gets the id of the last run. Before the first run there is no button to call it.
   */
  onOpenRun: (runId: string) => void
}

export function WorkflowFacts({ detail, onOpenRun }: WorkflowFactsProps) {
  const { t } = useTranslator()
  // The schedule is the approved one, so an edit that still waits for approval does not show here.
  // Null reads as manual only, and a missing next run as a dash.
  const { approvedSchedule, nextRunAt, lastRun, revision, manualSuccess } = detail

  return (
    <dl className="workflow-facts">
      <Fact name={t('workflows.pane.facts.schedule')}>
        <span title={approvedSchedule ?? undefined}>{describeSchedule(approvedSchedule)}</span>
      </Fact>
      <Fact name={t('workflows.pane.facts.nextRun')}>{nextRunAt ? formatRunTime(nextRunAt) : '—'}</Fact>
      <Fact name={t('workflows.pane.facts.lastRun')}>
        {lastRun ? (
          <button type="button" className="workflow-link" onClick={() => onOpenRun(lastRun.id)}>
            <WorkflowStatusIcon status={lastRun.status} />
            {workflowStatusLabel(lastRun.status)} · {formatRunTime(lastRun.createdAt)}
          </button>
        ) : (
          t('workflows.pane.facts.never')
        )}
      </Fact>
      <Fact name={t('workflows.pane.facts.revision')}>
        <code>{revision}</code>
        {manualSuccess && (
          <span className="workflow-tested" title={t('workflows.pane.facts.testedHint')}>
            <Check />
            {t('workflows.pane.facts.tested')}
          </span>
        )}
      </Fact>
    </dl>
  )
}

/**
 * HTML allows a div around each dt and dd within a dl, which keeps the pair together as one box
 * for styling.
 */
function Fact({ name, children }: { name: string; children: ReactNode }) {
  return (
    <div>
      <dt>{name}</dt>
      <dd>{children}</dd>
    </div>
  )
}
