/*
 * Shows a workspace's tabs without agents as a list that folds: a toggle with their count, and
 * below it a row for each. Which lists are open is kept in the rail store by workspace id, and not
 * in the component, so it lasts when folding the whole workspace removes this part from the page.
 */
import { ChevronDown } from 'lucide-react'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { tabName } from '../../features/workspaces/tab-name'
import { AppKindIcon } from '../../kit/agents/app-kind-icon'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { choosePane } from '../../model/selection/select-terminals'
import { useShell } from '../../model/state/shell-store'
import { rail } from './rail-store'

interface WorkspaceTabsProps {
  workspaceId: string
  /** Only tabs in which no agent runs. */
  tabs: readonly SessionTab[]
  /**
   * Agents are listed above. The toggle then speaks of other tabs, and an empty list shows nothing
   * at all, where a workspace without agents gets a note.
   */
  hasAgents: boolean
}

/** The terminals of a workspace, which the user can fold away below its agents. */
export function WorkspaceTabs({ workspaceId, tabs, hasAgents }: WorkspaceTabsProps) {
  const { t } = useTranslator()
  const isExpanded = rail.use(({ expandedTabLists }) => expandedTabLists.includes(workspaceId))
  const isSelectedInside = useShell(({ selectedSessionTabId }) =>
    tabs.some(({ id }) => id === selectedSessionTabId),
  )
  if (tabs.length === 0) {
    return hasAgents ? null : <p className="workspace-empty-note">{t('app.sidebar.noTerminalTabs')}</p>
  }

  return (
    <>
      <button
        type="button"
        className={classNames('row workspace-tabs-toggle', { 'is-active': isSelectedInside && !isExpanded })}
        aria-expanded={isExpanded}
        onClick={() => toggleTabList(workspaceId)}
      >
        <ChevronDown />
        <span>{t(hasAgents ? 'app.sidebar.otherTabs' : 'app.sidebar.tabs')}</span>
        <small>{tabs.length}</small>
      </button>
      {isExpanded && tabs.map(tab => <WorkspaceTab key={tab.id} tab={tab} />)}
    </>
  )
}

/**
 * A click chooses the first pane of the tab, which therefore must have at least one.
 */
function WorkspaceTab({ tab }: { tab: SessionTab }) {
  useTranslator()
  const isSelected = useShell(({ selectedSessionTabId }) => selectedSessionTabId === tab.id)

  return (
    <button
      type="button"
      className={classNames('row session-select workspace-flat-tab', { 'is-active': isSelected })}
      title={tab.workingDirectory}
      onClick={() => choosePane(tab.workspaceId, tab.panes[0]!.id)}
    >
      <AppKindIcon appKind={tab.appKind} />
      <span className="session-label">{tabName(tab)}</span>
    </button>
  )
}

/**
 * Makes a new array, as the stored one is readonly. From ['a', 'b'], toggling 'a' leaves ['b'],
 * and toggling it again gives ['b', 'a']; the order does not matter, because the list is only
 * asked whether it includes an id.
 */
function toggleTabList(workspaceId: string): void {
  rail.setState(({ expandedTabLists }) => ({
    expandedTabLists: expandedTabLists.includes(workspaceId)
      ? expandedTabLists.filter(id => id !== workspaceId)
      : [...expandedTabLists, workspaceId],
  }))
}
