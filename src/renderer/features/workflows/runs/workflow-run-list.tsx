/*
 * Lists runs, either of one workflow or of all, with a filter for the failed ones. The filter and
 * the caller's revision form the key of the reading, and its reply decides between the table, a
 * short note and the empty state. Clicking a row only reports the run's id to the caller, which
 * does the opening. The one thing changed from here is the mark for attention, which a button in
 * the heading takes off.
 */
import { CheckCheck, History } from 'lucide-react'
import { useState } from 'react'
import { MOST_RUNS, type WorkflowRun } from '../../../../domain/workflows/workflow-records'
import { moveInList } from '../../../kit/keys/move-in-list'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { WordChoice } from '../../../kit/look/word-choice'
import { AttentionMark } from '../pieces/attention-mark'
import { ElapsedTime } from '../pieces/elapsed-time'
import { WorkflowEmptyState } from '../pieces/workflow-empty-state'
import { WorkflowFailures } from '../pieces/workflow-notice'
import { WorkflowStatusIcon } from '../pieces/workflow-status-icon'
import { useOperation } from '../use-operation'
import { useReply } from '../use-reply'
import { workflowNodeStatusLabel, workflowStatusLabel, workflowTriggerLabel } from '../words/status-words'
import { formatRunTime } from '../words/time-words'
import './workflow-run-list.css'

/**
 * `title` and `workflow` are independent: the first brings the heading and its button, the second
 * narrows the reading and hides the workflow column.
 */
interface WorkflowRunListProps {
  /** Without one, the runs of all workflows. */
  workflow?: string
  /**
   * A part of the reading's key, next to the filter.
   */
  revision: number
  /** For the list that is a page of its own. */
  title?: string
  /**
   * Matters only when the list is empty, where it picks the words and decides about the button.
   * Left out, it counts as true.
   */
  hasWorkflows?: boolean
  onOpenRun: (runId: string) => void
  /**
   * Without it the empty state has no button, even when there are no workflows.
   */
  onCreate?: () => void
}

export function WorkflowRunList(props: WorkflowRunListProps) {
  const { workflow, revision, title, hasWorkflows = true, onOpenRun, onCreate } = props
  const { t } = useTranslator()
  const [filter, setFilter] = useState<'all' | 'failed'>('all')
  // The key looks like "failed 4". Spreading `false` adds nothing, so `name` and `status` are left
  // out of the request when they do not apply, rather than sent as undefined. The filter's value
  // "failed" is itself the status asked for, so renaming it would change the request.
  const [{ reply, error: readError }] = useReply(`${filter} ${revision}`, () =>
    quilfen.workflow('run_list', {
      limit: MOST_RUNS,
      ...(workflow !== undefined && { name: workflow }),
      ...(filter === 'failed' && { status: filter }),
    }),
  )
  // `busy` is null while nothing goes on, and otherwise holds back a second click.
  const { busy, error, operate } = useOperation<'review'>()
  // Undefined until there is a reply. Both checks below rely on this: neither the table nor the
  // empty state may show before the runs are known.
  const runs = reply?.runs

  // The button appears when at least one of the listed runs needs attention, but its call names no
  // run, so it is not bound to the filter. An empty list under "failed" gets its own note, because
  // it does not mean that there are no runs at all.
  return (
    <section className="workflow-runs">
      {title !== undefined && (
        <header className="workflows-heading">
          <div>
            <h2>{title}</h2>
            <p>{t('workflows.runs.description')}</p>
          </div>
          {runs?.some(run => run.needsAttention) && (
            <button
              type="button"
              className="button"
              disabled={busy !== null}
              onClick={() => operate('review', () => quilfen.workflow('run_acknowledge'))}
            >
              <CheckCheck />
              {t('workflows.runs.markAllReviewed')}
            </button>
          )}
        </header>
      )}
      <WordChoice
        label={t('workflows.runs.filter')}
        options={[
          { value: 'all', label: t('workflows.runs.all') },
          { value: 'failed', label: t('workflows.runs.failed') },
        ]}
        value={filter}
        onChoose={setFilter}
      />
      <WorkflowFailures reasons={[error, readError]} />
      {runs && runs.length > 0 && (
        <RunTable runs={runs} showsWorkflow={workflow === undefined} onOpenRun={onOpenRun} />
      )}
      {runs?.length === 0 &&
        (filter === 'failed' ? (
          <p className="workflows-empty">{t('workflows.runs.noFailed')}</p>
        ) : (
          <WorkflowEmptyState
            icon={<History />}
            title={t(hasWorkflows ? 'workflows.runs.noRunsYet' : 'workflows.runs.createFirst')}
          >
            <p>{t(emptyText(hasWorkflows, workflow !== undefined))}</p>
            {!hasWorkflows && onCreate && (
              <button type="button" className="primary-button" onClick={onCreate}>
                {t('workflows.runs.createWorkflow')}
              </button>
            )}
          </WorkflowEmptyState>
        ))}
    </section>
  )
}

/**
 * Having no workflows goes before the other distinction: with `hasWorkflows` false the answer is
 * the same for one workflow and for all. The caller translates the key that is returned.
 */
function emptyText(hasWorkflows: boolean, isOfOne: boolean) {
  if (!hasWorkflows) return 'workflows.runs.emptyNoWorkflows'
  return isOfOne ? 'workflows.runs.emptyWorkflow' : 'workflows.runs.emptyAll'
}

interface RunTableProps {
  runs: readonly WorkflowRun[]
  /**
   * Must hold for the heading and the rows alike, or the cells would no longer stand under their
   * names.
   */
  showsWorkflow: boolean
  onOpenRun: (runId: string) => void
}

/**
 * Draws each run as one button, so a row can be reached and pressed with the keys, and
 * `moveInList` on the surrounding element gets the key presses that bubble up from them.
 */
function RunTable({ runs, showsWorkflow, onOpenRun }: RunTableProps) {
  const { t } = useTranslator()
  // The order matches that of the cells in a row below, which are written out by hand. A new
  // column needs a change in both places, and a translation under its name.
  const columns = ['status', 'workflow', 'trigger', 'started', 'duration', 'nodes'] as const

  // A run without a title shows its workflow's name as code. A skipped run gets a dash in place of
  // a duration. The last cell holds one mark for each node, in the order of `run.nodes`, with the
  // node's id and status as its tooltip.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it has the keys of the buttons in it
    <div
      className={classNames('workflow-run-table', { 'shows-workflow': showsWorkflow })}
      onKeyDown={moveInList}
    >
      <div className="workflow-run-columns">
        {columns.map(
          column =>
            (showsWorkflow || column !== 'workflow') && (
              <span key={column}>{t(`workflows.runs.columns.${column}`)}</span>
            ),
        )}
      </div>
      {runs.map(run => (
        <button
          key={run.id}
          type="button"
          className={classNames('row', { 'needs-attention': run.needsAttention })}
          onClick={() => onOpenRun(run.id)}
        >
          <span>
            <WorkflowStatusIcon status={run.status} />
            {workflowStatusLabel(run.status)}
            {run.needsAttention && (
              <AttentionMark title={t('workflows.attention.failedRuns', { count: 1 })} />
            )}
          </span>
          {showsWorkflow && <span>{run.title ?? <code>{run.workflow}</code>}</span>}
          <span>{workflowTriggerLabel(run)}</span>
          <span>{formatRunTime(run.createdAt)}</span>
          {run.status === 'skipped' ? (
            <span>—</span>
          ) : (
            <ElapsedTime start={run.createdAt} end={run.finishedAt} />
          )}
          <span className="workflow-run-nodes">
            {run.nodes.map(({ id, status }) => (
              <i
                key={id}
                className={`node-${status}`}
                title={t('workflows.runs.nodeStatus', { node: id, status: workflowNodeStatusLabel(status) })}
              />
            ))}
          </span>
        </button>
      ))}
    </div>
  )
}
