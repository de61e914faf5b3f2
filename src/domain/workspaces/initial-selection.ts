import type { ServiceSnapshot } from './snapshot'
import { findPaneInSnapshot } from './snapshot-lookups'

/** What is selected among the terminals, as far as there is something to select. */
export interface Selection {
  /** Null for the temporary tabs. */
  workspaceId: string | null
  sessionTabId: string | null
  paneId: string | null
}

/** Where a window begins on a machine: the view used last, else the first workspace's first tab. */
export function initialSelection(snapshot: ServiceSnapshot | null): Selection {
  const view = snapshot?.activeView
  const last = view && findPaneInSnapshot(snapshot, view.paneId)
  if (last && last.tab.id === view.sessionTabId && last.tab.workspaceId === view.workspaceId) {
    return { workspaceId: last.workspace?.id ?? null, sessionTabId: last.tab.id, paneId: last.pane.id }
  }
  const workspace = snapshot?.workspaces[0]
  const firstTab = workspace?.sessionTabs[0]
  const tab = firstTab ?? snapshot?.temporaryTabs[0]
  return {
    workspaceId: firstTab ? workspace!.id : null,
    sessionTabId: tab?.id ?? null,
    paneId: tab?.panes[0]?.id ?? null,
  }
}
