/*
 * Shows the title of a one-time request behind a badge for each kind of step in it, once per kind:
 * agent, shell, agent gives two badges. The title is a button only if there is both a run and a
 * handler to open it.
 */
import type { OnceRequest } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { WorkflowKindBadge } from '../pieces/workflow-kind-badge'

interface OneTimeRequestTitleProps {
  request: OnceRequest
  onOpenRun?: (runId: string) => void
}

export function OneTimeRequestTitle({ request, onOpenRun }: OneTimeRequestTitleProps) {
  const { t } = useTranslator()
  const { title, graph, runId } = request
  // The request's own error goes before that of its run, and takes the place of the usual tooltip.
  const error = request.error ?? request.run?.error

  return (
    <span className="one-time-title">
      {[...new Set(graph.map(({ kind }) => kind))].map(kind => (
        <WorkflowKindBadge key={kind} kind={kind} />
      ))}
      {runId && onOpenRun ? (
        <button
          type="button"
          className="workflow-link"
          title={error ?? t('workflows.once.openRun')}
          onClick={() => onOpenRun(runId)}
        >
          <b>{title}</b>
        </button>
      ) : (
        <b title={error}>{title}</b>
      )}
    </span>
  )
}
