/*
 * Builds what clients see from the layout at the moment of the call and keeps nothing itself. A
 * workspace gathers its tabs, a tab its panes, and a pane the state of its terminal. The active
 * view is worked out separately, because the ids stored in it may be out of date.
 */
import type { ActiveView, SessionTab, Pane as ShownPane, Workspace } from '../../domain/workspaces/snapshot'
import { automaticTabName } from '../../domain/workspaces/tab-name'
import { shownAgent } from '../agents/agent-record'
import type { Pane } from '../terminals/pane'
import type { Layout } from './layout'
import type { TabLayout, WorkspaceLayout } from './layout-record'

/** The records that clients read, worked out from the layout and the panes' terminals. */

export function shownWorkspace(layout: Layout, { id, label, rootPath }: WorkspaceLayout): Workspace {
  return { id, label, rootPath, sessionTabs: layout.tabsOf(id).map(tab => shownTab(layout, tab)) }
}

export function shownTab(layout: Layout, tab: TabLayout): SessionTab {
  // These come in the order of the layout's pane list, not of the tree, so the first one, which
  // gives the tab its automatic name, need not stand at the top left.
  const panes = layout.panesOf(tab)
  return {
    id: tab.id,
    workspaceId: tab.workspaceId,
    name: tab.customName || automaticTabName(panes[0]?.title, panes[0]?.folder || tab.folder),
    customName: tab.customName,
    workingDirectory: tab.folder,
    appKind: panes[0]?.appKind ?? 'shell',
    layoutVersion: String(tab.version),
    root: tab.root,
    panes: panes.map(shownPane),
  }
}

/** The tab comes from where the pane is now, since it may have moved after somebody looked at it. */
export function shownActiveView(layout: Layout): ActiveView | null {
  const view = layout.record.activeView
  if (!view) return null
  const { tabs } = layout.record
  const panes = tabs.map(tab => ({ tab, panes: layout.panesOf(tab) }))
  // If the pane moved from tab a to tab b, b wins although the view names a. The stored tab counts
  // only when no tab shows the pane.
  const place =
    panes.find(({ panes }) => panes.some(pane => pane.id === view.paneId)) ??
    panes.find(({ tab }) => tab.id === view.sessionTabId)
  if (!place) return null
  const pane = place.panes.find(({ id }) => id === view.paneId) ?? place.panes[0]
  return { workspaceId: place.tab.workspaceId, sessionTabId: place.tab.id, paneId: pane?.id ?? '' }
}

function shownPane(pane: Pane): ShownPane {
  const { id, title, rows, columns, folder, terminal } = pane
  // A failed terminal does not count as exited. Its reason goes into restorationIssue, which is
  // empty in the other phases.
  return {
    id,
    title,
    rows,
    columns,
    exited: terminal.phase === 'exited',
    restorationIssue: terminal.phase === 'failed' ? terminal.reason : '',
    cwd: folder,
    agent: shownAgent(pane),
  }
}
