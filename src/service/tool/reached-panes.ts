import { invalidArgument } from '../requests/failure'
import type { Pane } from '../terminals/pane'
import type { Layout } from '../workspaces/layout'
import type { TabLayout } from '../workspaces/layout-record'

/**
 * A pane's key reaches the pane's own workspace. A temporary tab is in none: its keys reach that tab and what was opened
 * from it.
 */
export function reachedTabs(layout: Layout, caller: Pane): TabLayout[] {
  const own = layout.tabWith(caller.id)
  if (own.workspaceId !== '') return layout.tabsOf(own.workspaceId)
  const openers = layout.panesOf(own)
  const isReached = (tab: TabLayout) =>
    layout.panesOf(tab).some(pane => openers.some(opener => isOpenedFrom(layout, pane, opener)))
  return layout.tabsOf('').filter(tab => tab === own || isReached(tab))
}

export function reachedPane(layout: Layout, caller: Pane, paneId: string): Pane {
  const panes = reachedTabs(layout, caller).flatMap(tab => layout.panesOf(tab))
  const pane = panes.find(({ id }) => id === paneId)
  if (!pane) throw invalidArgument(`This terminal reaches no such pane: ${paneId.slice(0, 100)}`)
  return pane
}

/** Also by way of others that were opened from there. */
export function isOpenedFrom(layout: Layout, pane: Pane, opener: Pane): boolean {
  if (pane.openedBy === opener.id) return true
  const between = layout.record.panes.find(({ id }) => id === pane.openedBy)
  return between !== undefined && isOpenedFrom(layout, between, opener)
}
