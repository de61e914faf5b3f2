/*
 * Lists one-time requests in two parts: those still scheduled, which can be cancelled, and those
 * in the past, which can be removed. Both lists come from one reply, read again as the revision
 * moves on. Cancelling and removing share one operation, and neither touches the lists here; a row
 * goes only when a later reply no longer has it. Failures of reading and of acting are shown
 * together above the lists.
 */
import { AlarmClock } from 'lucide-react'
import type { OnceRequest } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { WorkflowEmptyState } from '../pieces/workflow-empty-state'
import { WorkflowFailures } from '../pieces/workflow-notice'
import { WorkflowStatusIcon } from '../pieces/workflow-status-icon'
import { useOperation } from '../use-operation'
import { useReply } from '../use-reply'
import { oneOffRunStatusText } from '../words/status-words'
import { formatRunTime } from '../words/time-words'
import { OneTimeRequestTitle } from './one-time-request-title'
import './one-time-runs-page.css'

interface OneTimeRunsPageProps {
  /**
   * Handed to useReply together with the read; the page itself does nothing else with it.
   */
  revision: number
  onOpenRun: (runId: string) => void
}

/** What agents are to do once, and what has become of it. */
export function OneTimeRunsPage({ revision, onOpenRun }: OneTimeRunsPageProps) {
  const { t } = useTranslator()
  const [{ reply, error: readError }] = useReply(revision, () => quilfen.workflow('once_list'))
  // The operation is named by the id of the request, so only the button of the row being worked on
  // is disabled.
  const { busy, error, operate } = useOperation<string>()
  // The list itself follows the service, which tells of every change.
  const act = (action: 'once_cancel' | 'once_delete', id: string) =>
    operate(id, () => quilfen.workflow(action, { id }))
  // Both lists are empty before the first reply as well. The empty state therefore also asks for a
  // reply, or it would flash up while the page is still loading.
  const { scheduled = [], history = [] } = reply ?? {}

  // A past row shows the time its run was created, else when the request was closed, else when it
  // was due. A request cancelled at 8:00 that was due at 9:00 thus shows 8:00, with 9:00 in the
  // tooltip.
  return (
    <article className="one-time-runs">
      <header className="workflows-heading">
        <div>
          <h2>{t('workflows.once.title')}</h2>
          <p>{t('workflows.once.description')}</p>
        </div>
      </header>
      <WorkflowFailures reasons={[error, readError]} />
      {reply && scheduled.length + history.length === 0 && (
        <WorkflowEmptyState icon={<AlarmClock />} title={t('workflows.once.emptyTitle')}>
          <p>{t('workflows.once.emptyBody')}</p>
        </WorkflowEmptyState>
      )}
      {scheduled.length > 0 && (
        <section>
          <h3>{t('workflows.once.scheduled')}</h3>
          {scheduled.map(request => (
            <div key={request.id} className="row">
              <span className="one-time-when">
                <AlarmClock />
                {formatRunTime(request.runAt)}
              </span>
              <OneTimeRequestTitle request={request} />
              <span className="one-time-note">
                {request.origin === 'mcp' ? t('workflows.once.originAgent') : 'Quillfen'}
              </span>
              <button
                type="button"
                className="button danger-button"
                disabled={request.id === busy}
                onClick={() => act('once_cancel', request.id)}
              >
                {t('common.actions.cancel')}
              </button>
            </div>
          ))}
        </section>
      )}
      {history.length > 0 && (
        <section>
          <h3>{t('workflows.once.history')}</h3>
          {history.map(request => (
            <div key={request.id} className="row">
              <span className="one-time-when">
                <WorkflowStatusIcon status={statusOf(request)} />
                {oneOffRunStatusText(request)}
              </span>
              <OneTimeRequestTitle request={request} onOpenRun={onOpenRun} />
              <span
                className="one-time-note"
                title={t('workflows.once.scheduledFor', { time: formatRunTime(request.runAt) })}
              >
                {formatRunTime(request.run?.createdAt ?? request.closedAt ?? request.runAt)}
              </span>
              <button
                type="button"
                className="button"
                title={t('workflows.once.removeHint')}
                disabled={request.id === busy}
                onClick={() => act('once_delete', request.id)}
              >
                {t('common.actions.remove')}
              </button>
            </div>
          ))}
        </section>
      )}
    </article>
  )
}

function statusOf({ run, status }: OnceRequest) {
  // Once there is a run, its status counts, whatever the request itself says.
  if (run) return run.status
  // Without a run, only these two are also statuses the icon can draw. Anything else becomes null,
  // which the icon shows as a plain circle.
  return status === 'cancelled' || status === 'failed' ? status : null
}
