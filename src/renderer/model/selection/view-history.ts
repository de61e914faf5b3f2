import { shallow } from 'zustand/vanilla/shallow'
import { documentLeafId } from '../../../domain/workbench/layout'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { scopeTabs } from '../../../domain/workspaces/snapshot-lookups'
import { nextViewFromHistory, pushView, type ViewRef } from '../../../domain/workspaces/view-history'
import { currentTab, viewScope } from '../state/selectors'
import type { FrontView, ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { leafItem, leafKindOf } from '../views/view-kinds'
import { canStandInFront, coveringKey, SPLIT_TREE, show } from './front-view'

export const DIFF_PREFIX = 'diff:'

/** What is in front, as the view history names it. Of the covering views it knows diffs alone. */
export function frontViewRef(state: ShellState): ViewRef | null {
  const key = coveringKey(state)
  if (key !== null)
    return key.startsWith(DIFF_PREFIX) ? { kind: 'diff', path: key.slice(DIFF_PREFIX.length) } : null
  const item = state.frontView.kind === 'leaf' ? leafItem(state, state.frontView.leafId) : undefined
  if (item?.kind === 'document') return { kind: 'document', path: item.path }
  if (item?.kind === 'browser') return { kind: 'browser', id: item.id }
  const tab = state.frontView.kind === 'leaf' ? undefined : currentTab(state)
  return tab ? { kind: 'session', id: tab.id } : null
}

export function frontViewOf(view: ViewRef): FrontView {
  switch (view.kind) {
    case 'session':
      return SPLIT_TREE
    case 'browser':
      return { kind: 'leaf', leafId: view.id }
    case 'document':
      return { kind: 'leaf', leafId: documentLeafId(view.path) }
    case 'diff':
      return { kind: 'covering', key: DIFF_PREFIX + view.path }
  }
}

/** Remembers the visited views of each workspace, and what stands in front there. */
export function keepViewHistory(): () => void {
  return shell.subscribe(
    state => [viewScope(state), state.frontView, ...Object.values(frontViewRef(state) ?? {})],
    () => {
      const state = shell.getState()
      const view = frontViewRef(state)
      if (view) setViewHistory(state, pushView(viewHistory(state), view))
      shell.setState({
        frontViewByScope: new Map(state.frontViewByScope).set(viewScope(state), state.frontView),
      })
    },
    { equalityFn: shallow, fireImmediately: true },
  )
}

/**
 * Shows what was in front before the closed view, as far as it is still open. The snapshot is the one without the
 * closed view, which the page may not show yet. Views other than terminals need no call: it is enough that they go.
 */
export function showNextViewAfterClose(closed: ViewRef | null, snapshot: ServiceSnapshot): void {
  const state = shell.getState()
  const workspaceId = state.selectedWorkspaceId
  const tabs = scopeTabs(snapshot, workspaceId) ?? []
  const findTab = (tabId: string | null | undefined) => tabs.find(({ id }) => id === tabId)
  const { history, view } = nextViewFromHistory(viewHistory(state), closed, visited =>
    visited.kind === 'session'
      ? findTab(visited.id) !== undefined
      : canStandInFront(state, frontViewOf(visited)),
  )
  setViewHistory(state, history)

  const tab = (view?.kind === 'session' && findTab(view.id)) || findTab(state.selectedSessionTabId) || tabs[0]
  const pane = tab?.panes.find(({ id }) => id === state.selectedPaneId) ?? tab?.panes[0]
  const selection = { workspaceId, sessionTabId: tab?.id ?? null, paneId: pane?.id ?? null }
  show(selection, view ? frontViewOf(view) : SPLIT_TREE)
  const { frontView } = shell.getState()
  if (frontView.kind === 'leaf') leafKindOf(shell.getState(), frontView.leafId)?.visit?.(frontView.leafId)
}

function viewHistory(state: ShellState): readonly ViewRef[] {
  return state.viewHistoryByScope.get(viewScope(state)) ?? []
}

function setViewHistory(state: ShellState, history: readonly ViewRef[]): void {
  shell.setState({ viewHistoryByScope: new Map(state.viewHistoryByScope).set(viewScope(state), history) })
}
