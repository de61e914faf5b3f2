import { shallow } from 'zustand/vanilla/shallow'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { scopeTabs } from '../../../domain/workspaces/snapshot-lookups'
import { nextViewFromHistory, pushView, type ViewRef } from '../../../domain/workspaces/view-history'
import { currentTab, viewScope } from '../state/selectors'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { show } from './front-view'

/** What is in front, as the view history names it. */
export function frontViewRef(state: ShellState): ViewRef | null {
  const tab = currentTab(state)
  switch (state.frontView.kind) {
    case 'split-tree':
    case 'zoomed-pane':
      return tab ? { kind: 'session', id: tab.id } : null
  }
}

/** Remembers the visited views of each workspace. */
export function keepViewHistory(): () => void {
  return shell.subscribe(
    state => [viewScope(state), ...Object.values(frontViewRef(state) ?? {})],
    () => {
      const state = shell.getState()
      const view = frontViewRef(state)
      if (view) setViewHistory(state, pushView(viewHistory(state), view))
    },
    { equalityFn: shallow, fireImmediately: true },
  )
}

/**
 * Shows what was in front before the closed view, as far as it is still open. The snapshot is the one without the
 * closed view, which the page may not show yet.
 */
export function showNextViewAfterClose(closed: ViewRef, snapshot: ServiceSnapshot): void {
  const state = shell.getState()
  const workspaceId = state.selectedWorkspaceId
  const tabs = scopeTabs(snapshot, workspaceId) ?? []
  const findTab = (tabId: string | null | undefined) => tabs.find(({ id }) => id === tabId)
  const { history, view } = nextViewFromHistory(
    viewHistory(state),
    closed,
    visited => visited.kind === 'session' && findTab(visited.id) !== undefined,
  )
  setViewHistory(state, history)

  const tab = (view?.kind === 'session' && findTab(view.id)) || findTab(state.selectedSessionTabId) || tabs[0]
  show({ workspaceId, sessionTabId: tab?.id ?? null, paneId: tab?.panes[0]?.id ?? null })
}

function viewHistory(state: ShellState): readonly ViewRef[] {
  return state.viewHistoryByScope.get(viewScope(state)) ?? []
}

function setViewHistory(state: ShellState, history: readonly ViewRef[]): void {
  shell.setState({ viewHistoryByScope: new Map(state.viewHistoryByScope).set(viewScope(state), history) })
}
