import type { ServiceSnapshot } from './snapshot'
import { scopeTabs } from './snapshot-lookups'

/** A place among the terminals to return to. */
export interface TerminalSelection {
  /** Null for the temporary tabs. */
  workspaceId: string | null
  sessionTabId: string
  paneId: string
}

/** The selection as it can be shown now: without its pane, the tab's first one; without its tab, nothing. */
export function resolveTerminalSelection(
  snapshot: ServiceSnapshot | null,
  selection: TerminalSelection | null,
): TerminalSelection | null {
  if (!snapshot || !selection) return null
  const tab = scopeTabs(snapshot, selection.workspaceId)?.find(({ id }) => id === selection.sessionTabId)
  const pane = tab?.panes.find(({ id }) => id === selection.paneId) ?? tab?.panes[0]
  return pane ? { ...selection, paneId: pane.id } : null
}
