/*
 * Shows one run: its facts, the actions that its state allows, its graph, and the detail of the
 * selected step. Each reading replaces the run as a whole, and the statuses for the graph are
 * derived from it. The selection is the view's own state, which the first reading fills and a
 * click in the graph changes. Starting a run again creates another run, and the view then asks its
 * caller to open that one.
 */
import { Play, RotateCcw } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import type { WorkflowNodeStatus, WorkflowRun } from '../../../../domain/workflows/workflow-records'
import { TranslatedText } from '../../../kit/localization/translated-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { WorkflowGraph } from '../graph/workflow-graph'
import { WorkflowFailures, WorkflowNotice } from '../pieces/workflow-notice'
import { WorkflowStatusIcon } from '../pieces/workflow-status-icon'
import { useOperation } from '../use-operation'
import { useReply } from '../use-reply'
import { workflowStatusLabel, workflowTriggerLabel } from '../words/status-words'
import { formatElapsed, formatRunTime } from '../words/time-words'
import { WorkflowNodeDetail } from './workflow-node-detail'
import './workflow-run-view.css'

/**
 * Nodes in one of these states are started anew by a retry. "upstream_failed" belongs here because
 * such a node would otherwise be left out when the one before it is retried.
 */
const RETRIED: readonly WorkflowNodeStatus[] = ['failed', 'upstream_failed', 'interrupted']

interface WorkflowRunViewProps {
  runId: string
  revision: number
  onOpenRun: (runId: string) => void
  onOpenWorkflow: (name: string) => void
  onOpenOnce: () => void
}

export function WorkflowRunView(props: WorkflowRunViewProps) {
  const { runId, revision, onOpenRun, onOpenWorkflow, onOpenOnce } = props
  const { t } = useTranslator()
  // A ref, since changing it must not draw anything, and the next reading has to see the new
  // value.
  const wasRead = useRef(false)
  const [selectedId, select] = useState<string | null>(null)
  const [{ reply: run, error: readError }] = useReply(revision, async () => {
    // Looking at a run is reviewing it. Later readings say nothing about the user.
    const answer = await quilfen.workflow('run_get', { runId, acknowledge: !wasRead.current })
    // Set only after the answer has come. If the first call fails, the next one still acknowledges
    // the run.
    wasRead.current = true
    // The function form sees the selection at this moment, so a step that was chosen in the
    // meantime is kept. Only null is filled.
    select(selected => selected ?? firstToShow(answer))
    return answer
  })
  // The three actions share one `busy`, so while one is under way the buttons of all are disabled.
  const { busy, error, operate } = useOperation<'cancel' | 'retry' | 'again'>()
  // Has to stand before the early return, because hooks must run in the same order at each
  // drawing. Without a run the map is empty.
  const statuses = useMemo(() => new Map(run?.nodes.map(({ id, status }) => [id, status])), [run])
  if (!run) {
    return readError === null ? (
      <p className="empty-note appears-late">{t('common.states.loading')}</p>
    ) : (
      <WorkflowNotice tone="error">{readError}</WorkflowNotice>
    )
  }

  const { workflow, title, status, trigger, params, nodes } = run
  // A run with the trigger "once" offers neither retry nor another start, and a running one offers
  // only to cancel.
  const canStart = trigger !== 'once' && status !== 'running'
  // With a "success", b "failed" and c "upstream_failed" this is `['b', 'c']`. An empty list hides
  // the retry button.
  const failed = nodes.filter(node => RETRIED.includes(node.status)).map(({ id }) => id)
  // Both ways reuse the run's workflow and params. A retry adds the nodes to run and the run it
  // builds on, while "again" passes no `part`, and spreading undefined adds nothing.
  const start = (name: 'retry' | 'again', part?: { only: string[]; fromRun: string }) =>
    operate(name, async () => {
      // Opens the new run once its id is known. If the start fails, the await throws first and the
      // user stays on this run.
      onOpenRun((await quilfen.workflow('run_start', { name: workflow, params, ...part })).id)
    })

  // The detail is drawn only for an id that the current run holds, which `WorkflowNodeDetail`
  // relies on. Its key makes it start afresh for each step, so the tab is chosen anew from that
  // step's status.
  return (
    <article className="workflow-run">
      <header className="workflows-heading">
        <div>
          <h2>
            <button
              type="button"
              className="workflow-link"
              onClick={() => (trigger === 'once' ? onOpenOnce() : onOpenWorkflow(workflow))}
            >
              {title ?? workflow}
            </button>
            <span>/</span>
            <code>{run.id.slice(0, 8)}</code>
            <span className={`workflow-run-status status-${status}`}>
              <WorkflowStatusIcon status={status} />
              {workflowStatusLabel(status)}
            </span>
          </h2>
          <RunFacts run={run} />
        </div>
        {status === 'running' && (
          <button
            type="button"
            className="button danger-button"
            disabled={busy !== null}
            onClick={() => operate('cancel', () => quilfen.workflow('run_cancel', { runId }))}
          >
            {t('common.actions.cancel')}
          </button>
        )}
        {canStart && failed.length > 0 && (
          <button
            type="button"
            className="button"
            title={t('workflows.run.retryFailedHint')}
            disabled={busy !== null}
            onClick={() => start('retry', { only: failed, fromRun: run.id })}
          >
            <RotateCcw />
            {t('workflows.run.retryFailed')}
          </button>
        )}
        {canStart && (
          <button
            type="button"
            className="primary-button"
            disabled={busy !== null}
            onClick={() => start('again')}
          >
            <Play />
            {t('workflows.run.runAgain')}
          </button>
        )}
      </header>
      {run.error && (
        <WorkflowNotice tone={status === 'failed' ? 'error' : 'warning'}>{run.error}</WorkflowNotice>
      )}
      <WorkflowFailures reasons={[error, readError]} />
      <WorkflowGraph graph={run.graph} statuses={statuses} selected={selectedId} onSelect={select} />
      {selectedId !== null && statuses.has(selectedId) && (
        <WorkflowNodeDetail key={selectedId} run={run} nodeId={selectedId} revision={revision} />
      )}
    </article>
  )
}

/**
 * The duration appears only once the run has finished, and the list of nodes only when `only` is
 * not empty.
 */
function RunFacts({ run }: { run: WorkflowRun }) {
  const { createdAt, finishedAt, revision, only } = run
  const { t } = useTranslator()

  return (
    <p>
      {workflowTriggerLabel(run)} · {formatRunTime(createdAt)}
      {finishedAt && ` · ${formatElapsed(createdAt, finishedAt)}`}
      {' · '}
      <TranslatedText
        i18nKey="workflows.run.revision"
        values={{ revision }}
        components={{ code: <code /> }}
      />
      {only.length > 0 && ` · ${t('workflows.run.partial', { nodes: only.join(', ') })}`}
    </p>
  )
}

/**
 * A failed step comes before a running one, wherever they stand: of "success", "running" and
 * "failed" the third is chosen. If there is neither, it is the first node, and null for a run
 * without nodes.
 */
function firstToShow({ nodes }: WorkflowRun): string | null {
  const found =
    nodes.find(({ status }) => status === 'failed') ??
    nodes.find(({ status }) => status === 'running') ??
    nodes[0]
  return found?.id ?? null
}
