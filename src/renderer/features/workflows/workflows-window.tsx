/*
 * Shows a modal window with the navigation on one side and one page on the other. The page is
 * plain state: the navigation replaces it directly, while the pages ask for another one through a
 * guarded onOpen. Change notices are counted into a revision, which goes to the pages at once and
 * to the overview request only after a pause. The overview fills the navigation and picks the
 * first page if none was asked for. While the connection is gone, the page is hidden but not
 * unmounted.
 */
import { X } from 'lucide-react'
import { Activity, type KeyboardEvent, useEffect, useId, useLayoutEffect, useRef, useState } from 'react'
import { closeOnEscape } from '../../kit/dialogs/close-on-escape'
import { ModalLayer } from '../../kit/dialogs/modal-layer'
import { isEditableTarget } from '../../kit/keys/is-editable-target'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { NewWorkflowPage } from './new-workflow/new-workflow-page'
import { onWorkflowsChanged } from './on-workflows-changed'
import { OneTimeRunsPage } from './once/one-time-runs-page'
import { WorkflowNotice } from './pieces/workflow-notice'
import { WorkflowRunList } from './runs/workflow-run-list'
import { WorkflowRunView } from './runs/workflow-run-view'
import { useReply } from './use-reply'
import { WorkflowPage } from './workflow/workflow-page'
import { WorkflowsNavigation } from './workflows-navigation'
import type { WorkflowsPage } from './workflows-page'
import './workflows-window.css'

/**
 * How long the revision must stay the same before the overview is read again.
 */
const PAUSE_MS = 250

interface WorkflowsWindowProps {
  connected: boolean
  machineName: string
  /** The run to show first. */
  initialRunId: string | null
  onClose: () => void
}

/** All workflows of one machine, above the workbench. */
export function WorkflowsWindow({ connected, machineName, initialRunId, onClose }: WorkflowsWindowProps) {
  const { t } = useTranslator()
  const titleId = useId()
  // Null means that nothing has been chosen yet. The first overview then decides.
  const [page, openPage] = useState<WorkflowsPage | null>(
    initialRunId === null ? null : { kind: 'run', runId: initialRunId },
  )
  const revision = useWorkflowChanges()
  // Counted apart from the revision, so that a page that has changed the list itself gets a new
  // reading without the pause.
  const [readings, setReadings] = useState(0)
  const readAgain = () => setReadings(count => count + 1)
  const settledRevision = useSettled(revision)
  // The key is false without a connection, and otherwise a string such as "3 1". A settled change
  // makes it "4 1", and a call of readAgain makes it "3 2".
  const [{ reply: overview, error }] = useReply(connected && `${settledRevision} ${readings}`, async () => {
    const [list, { scheduled }] = await Promise.all([quilfen.workflow('list'), quilfen.workflow('once_list')])
    // Fills in a page only if there is still none. A run given at the start, or a page opened
    // while the two requests were under way, is kept.
    openPage(shown => shown ?? { kind: list.workflows.length > 0 ? 'runs' : 'new' })
    return { list, scheduledCount: scheduled.length }
  })

  const closeByKey = (press: KeyboardEvent) => {
    // Escape in an editable field does not close the window from here, so what is typed there is
    // not lost by it.
    if (!isEditableTarget(press.target)) closeOnEscape(press, onClose)
  }
  return (
    <ModalLayer aria-labelledby={titleId} onKeyDown={closeByKey} onOutsidePress={onClose}>
      <div className="workflows-window">
        <header>
          <h1 id={titleId}>{t('workflows.window.title')}</h1>
          <span>{machineName}</span>
          <IconButton label={t('workflows.window.close')} onClick={onClose}>
            <X />
          </IconButton>
        </header>
        <WorkflowsNavigation
          list={overview?.list}
          scheduledCount={overview?.scheduledCount ?? 0}
          page={page}
          onOpen={openPage}
        />
        {/* It has the keyboard when a page has gone with the button that was pressed. */}
        <section className="workflows-content" tabIndex={-1} aria-label={t('workflows.window.title')}>
          {!connected && (
            <WorkflowNotice tone="warning">
              {t('workflows.window.connectToManage', { machine: machineName })}
            </WorkflowNotice>
          )}
          {error !== null && <WorkflowNotice tone="error">{error}</WorkflowNotice>}
          {/* What is being typed outlasts a lost connection. */}
          <Activity mode={connected ? 'visible' : 'hidden'}>
            {page && (
              <ShownPage
                page={page}
                revision={revision}
                hasWorkflows={overview?.list.workflows.length !== 0}
                // A run may have started, or a deletion be done, only after the user has gone elsewhere.
                onOpen={next => openPage(shown => (shown === page ? next : shown))}
                onListChanged={readAgain}
              />
            )}
          </Activity>
        </section>
      </div>
    </ModalLayer>
  )
}

interface ShownPageProps {
  page: WorkflowsPage
  /**
   * The count before it has settled, so a page learns of a change sooner than the navigation does.
   */
  revision: number
  /**
   * Also true as long as the overview is not known, because an undefined length is not zero.
   */
  hasWorkflows: boolean
  /**
   * Does nothing once another page has taken the place of the one this callback was made for.
   */
  onOpen: (page: WorkflowsPage) => void
  onListChanged: () => void
}

function ShownPage({ page, revision, hasWorkflows, onOpen, onListChanged }: ShownPageProps) {
  const { t } = useTranslator()
  const openRun = (runId: string) => onOpen({ kind: 'run', runId })

  // The field in which its user was typing has the keyboard again when the machine is back.
  const field = useRef<HTMLElement>(null)
  // Activity runs the cleanup when it hides the page and the effect again when it shows it, and
  // keeps the ref in between. It is a layout effect so that the cleanup reads the active element
  // early, before the hidden field loses the keyboard. On the first mount the ref is null and
  // nothing is focused.
  useLayoutEffect(() => {
    field.current?.focus()
    return () => {
      const { activeElement } = document
      field.current = isEditableTarget(activeElement) ? (activeElement as HTMLElement) : null
    }
  }, [])

  switch (page.kind) {
    case 'new':
      return (
        <NewWorkflowPage
          onCreated={(name, failure) => {
            // Without this, the navigation would show the new workflow only after a change notice
            // and the pause.
            onListChanged()
            onOpen({ kind: 'workflow', name, tab: 'editor', failure })
          }}
        />
      )
    case 'runs':
      return (
        <WorkflowRunList
          title={t('workflows.window.runHistory')}
          revision={revision}
          hasWorkflows={hasWorkflows}
          onOpenRun={openRun}
          onCreate={() => onOpen({ kind: 'new' })}
        />
      )
    case 'once':
      return <OneTimeRunsPage revision={revision} onOpenRun={openRun} />
    case 'workflow':
      // The key makes another workflow start with a fresh page, while a change of tab keeps the
      // page and its state.
      return (
        <WorkflowPage
          key={page.name}
          name={page.name}
          tab={page.tab}
          failure={page.failure}
          revision={revision}
          onTab={tab => onOpen({ ...page, tab })}
          onOpenRun={openRun}
          onDeleted={() => {
            // The list is read again even if the user has gone to another page meanwhile. Only the
            // step to the run history is then skipped.
            onListChanged()
            onOpen({ kind: 'runs' })
          }}
          runList={<WorkflowRunList workflow={page.name} revision={revision} onOpenRun={openRun} />}
        />
      )
    case 'run':
      return (
        <WorkflowRunView
          key={page.runId}
          runId={page.runId}
          revision={revision}
          onOpenRun={openRun}
          onOpenWorkflow={name => onOpen({ kind: 'workflow', name, tab: 'runs' })}
          onOpenOnce={() => onOpen({ kind: 'once' })}
        />
      )
  }
}

/** Counts what the service tells of. */
function useWorkflowChanges(): number {
  const [count, setCount] = useState(0)
  // The subscription is made once, so the count is raised from its previous value and not from the
  // one seen at the first render. The function that is returned ends the subscription.
  useEffect(() => onWorkflowsChanged(() => setCount(before => before + 1)), [])
  return count
}

/** The last value that has stayed for a moment. */
function useSettled(value: number): number {
  const [settled, setSettled] = useState(value)
  // Each new value cancels the timer of the one before. Changes at 0, 100 and 200 ms give a single
  // update at about 450 ms.
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), PAUSE_MS)
    return () => clearTimeout(timer)
  }, [value])
  return settled
}
