/*
 * Draws the side list of the workflows window: three fixed entries, then one entry for each
 * workflow, then one for each edited name that the list no longer has. It holds no page state of
 * its own. The page that is shown comes in as a prop and decides which entry is highlighted, and a
 * press hands a new page object to onOpen. The fixed entries are built by a local function, the
 * others share EntryButton.
 */
import { AlarmClock, History, Plus } from 'lucide-react'
import { Fragment, type ReactNode } from 'react'
import type { WorkflowList, WorkflowSummary } from '../../../domain/workflows/workflow-records'
import { TranslatedText } from '../../kit/localization/translated-text'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { useEditedWorkflows } from './editor/working-copies'
import { AttentionMark } from './pieces/attention-mark'
import { WorkflowStatusIcon } from './pieces/workflow-status-icon'
import { abbreviateHomePath } from './words/home-path'
import { describeSchedule } from './words/schedule-words'
import { workflowAttentionText, workflowStatusLabel } from './words/status-words'
import type { WorkflowsPage } from './workflows-page'
import './workflows-navigation.css'

interface WorkflowsNavigationProps {
  /**
   * Undefined until a first reading has arrived. Until then there is no footer, no note about an
   * empty list and no entry for a deleted workflow.
   */
  list: WorkflowList | undefined
  scheduledCount: number
  page: WorkflowsPage | null
  onOpen: (page: WorkflowsPage) => void
}

export function WorkflowsNavigation({ list, scheduledCount, page, onOpen }: WorkflowsNavigationProps) {
  const { t } = useTranslator()
  const workflows = list?.workflows ?? []
  // These names are compared with the list only once there is one. Against a missing list, each
  // edited name would look like a deleted workflow.
  const edited = useEditedWorkflows()
  // Nothing else leads to what the user has typed there.
  const deleted = list ? edited.filter(name => workflows.every(workflow => workflow.name !== name)) : []
  // The sum over the listed workflows, so counts of 2, 0 and 1 give a mark that speaks of 3 failed
  // runs on the history entry.
  const failedRuns = workflows.reduce((sum, workflow) => sum + workflow.failedRuns, 0)
  // The tab is not compared, so an entry stays highlighted whichever tab of its workflow is open.
  const isShown = (name: string) => page?.kind === 'workflow' && page.name === name
  // Leads to the editor tab each time, even if the same workflow is already shown with another
  // tab.
  const open = (name: string) => onOpen({ kind: 'workflow', name, tab: 'editor' })
  // Limited to the kinds of page that need no further field, which is why { kind } alone is a
  // complete page for onOpen.
  const entry = (kind: 'new' | 'runs' | 'once', icon: ReactNode, label: string, state?: ReactNode) => (
    <button
      type="button"
      className={classNames('row', { 'is-active': page?.kind === kind })}
      aria-current={page?.kind === kind ? 'page' : undefined}
      onClick={() => onOpen({ kind })}
    >
      {icon}
      <span>{label}</span>
      {state}
    </button>
  )

  return (
    <nav className="workflows-navigation" aria-label={t('workflows.window.title')}>
      {entry('new', <Plus />, t('workflows.window.newWorkflow'))}
      {entry(
        'runs',
        <History />,
        t('workflows.window.runHistory'),
        failedRuns > 0 && (
          <AttentionMark title={t('workflows.attention.failedRuns', { count: failedRuns })} />
        ),
      )}
      {entry(
        'once',
        <AlarmClock />,
        t('workflows.window.oneTime'),
        scheduledCount > 0 && (
          <small title={t('workflows.window.scheduledCount', { count: scheduledCount })}>
            {scheduledCount}
          </small>
        ),
      )}
      <h2>
        {t('workflows.window.title')} <span>{workflows.length}</span>
      </h2>
      <div className="workflows-list">
        {workflows.map(workflow => (
          <WorkflowEntry
            key={workflow.name}
            workflow={workflow}
            isShown={isShown(workflow.name)}
            onOpen={() => open(workflow.name)}
          />
        ))}
        {deleted.map(name => (
          <EntryButton key={name} isShown={isShown(name)} onOpen={() => open(name)}>
            <span>
              <b title={name}>{name}</b>
              <small>{t('workflows.pane.unsaved')}</small>
            </span>
          </EntryButton>
        ))}
        {list && workflows.length === 0 && deleted.length === 0 && (
          <p className="empty-note">{t('workflows.window.noWorkflows')}</p>
        )}
      </div>
      {list && (
        <footer title={list.definitionsDirectory}>
          <TranslatedText
            i18nKey="workflows.window.definitionsFooter"
            values={{ path: abbreviateHomePath(list.definitionsDirectory) }}
            components={{ code: <FolderPath /> }}
          />
        </footer>
      )}
    </nav>
  )
}

/** It goes on in the next line behind the name of a folder. */
function FolderPath({ children = '' }: { children?: string }) {
  // The lookbehind consumes nothing, so the slash stays with the part before it: "~/work/flows"
  // becomes "~/work/" and "flows". A slash right after "~", after another slash or at the very
  // start makes no break, so a line never ends with just "~/" or "/".
  const parts = children.split(/(?<=[^~/]\/)/)
  return (
    <code>
      {parts.map((part, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a path never move
        <Fragment key={index}>
          {part}
          <wbr />
        </Fragment>
      ))}
    </code>
  )
}

/**
 * The children are left out because WorkflowEntry makes them from the workflow.
 */
interface WorkflowEntryProps extends Omit<EntryButtonProps, 'children'> {
  workflow: WorkflowSummary
}

function WorkflowEntry({ workflow, isShown, onOpen }: WorkflowEntryProps) {
  const { t } = useTranslator()
  const { name, running, lastRun, approvedSchedule, enabled, attention } = workflow
  // These words are shown only if there is an approved schedule: as they are when it is enabled,
  // or set into the text for a schedule that is off. Without one, the entry says that the workflow
  // is started by hand.
  const schedule = describeSchedule(approvedSchedule)
  // A run in progress goes before the result of the last one. With neither, the status is
  // undefined, and the spoken label is left out.
  const status = running !== null ? 'running' : lastRun?.status

  return (
    <EntryButton isShown={isShown} onOpen={onOpen}>
      <WorkflowStatusIcon status={status} />
      {status && <span className="only-spoken">{workflowStatusLabel(status)}</span>}
      <span>
        <b title={name}>{name}</b>
        <small>
          {!approvedSchedule && t('workflows.window.manual')}
          {approvedSchedule && (enabled ? schedule : t('workflows.window.scheduleOff', { schedule }))}
        </small>
      </span>
      {attention && <AttentionMark title={workflowAttentionText(workflow)} />}
    </EntryButton>
  )
}

interface EntryButtonProps {
  isShown: boolean
  onOpen: () => void
  children: ReactNode
}

/**
 * Highlight and aria-current come from the same flag, so that what is seen and what a screen
 * reader tells agree.
 */
function EntryButton({ isShown, onOpen, children }: EntryButtonProps) {
  return (
    <button
      type="button"
      className={classNames('row workflows-entry', { 'is-active': isShown })}
      aria-current={isShown ? 'page' : undefined}
      onClick={onOpen}
    >
      {children}
    </button>
  )
}
