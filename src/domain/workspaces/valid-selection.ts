import { initialSelection, type Selection } from './initial-selection'
import type { ServiceSnapshot } from './snapshot'
import { findTabWithPane, scopeTabs } from './snapshot-lookups'

/**
 * The selection as the snapshot allows it: what is gone gives way to what stands first beside it, and a pane that has
 * moved takes the selection along.
 */
export function validSelection(snapshot: ServiceSnapshot | null, selection: Selection): Selection {
  const { workspaceId, sessionTabId, paneId } = selection
  const tabs = snapshot && scopeTabs(snapshot, workspaceId)
  const selectedTab =
    (tabs && paneId && findTabWithPane(tabs, [paneId])) || tabs?.find(({ id }) => id === sessionTabId)
  if (!tabs || (workspaceId === null && !selectedTab)) return initialSelection(snapshot)

  const tab = selectedTab ?? tabs[0]
  const pane = tab?.panes.find(({ id }) => id === paneId) ?? tab?.panes[0]
  return { workspaceId, sessionTabId: tab?.id ?? null, paneId: pane?.id ?? null }
}
