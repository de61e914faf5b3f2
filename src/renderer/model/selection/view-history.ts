import { shallow } from 'zustand/vanilla/shallow'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { scopeTabs } from '../../../domain/workspaces/snapshot-lookups'
import { viewScope } from '../state/selectors'
import type { FrontView, Place, ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { leafKindOf } from '../views/view-kinds'
import { canStandInFront, currentPlace, SPLIT_TREE, show } from './front-view'

/** Remembers the visited views of each workspace. */
export function keepViewHistory(): () => void {
  return shell.subscribe(
    state => [state.frontView, viewScope(state), ...Object.values(currentPlace(state).selection)],
    () => {
      const state = shell.getState()
      const place = currentPlace(state)
      setViewHistory(state, [...viewHistory(state).filter(visited => !isSameView(visited, place)), place])
    },
    { equalityFn: shallow, fireImmediately: true },
  )
}

/**
 * Shows what was in front before the closed view, as far as it is still open. The snapshot is the one without the
 * closed view, which the page may not show yet. Views other than terminals need no call: it is enough that they go.
 */
export function showNextViewAfterClose(snapshot: ServiceSnapshot): void {
  const state = shell.getState()
  const history = viewHistory(state).filter(
    place => !isEmptyPlace(place) && isPlaceLeft(snapshot, place) && canStandInFront(state, place.frontView),
  )
  setViewHistory(state, history)
  const place = history.at(-1) ?? firstPlace(state, snapshot)
  show(place.selection, place.frontView)
  const { frontView } = shell.getState()
  if (frontView.kind === 'leaf') leafKindOf(shell.getState(), frontView.leafId)?.visit?.(frontView.leafId)
}

/** Whether the machine still has it. What else is open than terminals, only the shown workspace tells. */
export function isPlaceLeft(snapshot: ServiceSnapshot, { selection, frontView }: Place): boolean {
  const { workspaceId, sessionTabId } = selection
  const tabs = scopeTabs(snapshot, workspaceId)
  if (!tabs || sessionTabId === null || !showsTerminals(frontView)) return tabs !== undefined
  return tabs.some(({ id }) => id === sessionTabId)
}

/** Terminals would be in front, but none is selected. */
export function isEmptyPlace({ selection, frontView }: Place): boolean {
  return selection.sessionTabId === null && showsTerminals(frontView)
}

export function showsTerminals({ kind }: FrontView): boolean {
  return kind === 'split-tree' || kind === 'zoomed-pane'
}

function isSameView(one: Place, other: Place): boolean {
  if (!showsTerminals(one.frontView)) return shallow(one.frontView, other.frontView)
  return showsTerminals(other.frontView) && one.selection.sessionTabId === other.selection.sessionTabId
}

function firstPlace(state: ShellState, snapshot: ServiceSnapshot): Place {
  const { selectedWorkspaceId: workspaceId, workbenchLayout } = state
  const tab = scopeTabs(snapshot, workspaceId)?.[0]
  const selection = { workspaceId, sessionTabId: tab?.id ?? null, paneId: tab?.panes[0]?.id ?? null }
  const other = workbenchLayout.items.findLast(({ kind }) => kind !== 'terminal')
  return { selection, frontView: tab || !other ? SPLIT_TREE : { kind: 'leaf', leafId: other.id } }
}

function viewHistory(state: ShellState): readonly Place[] {
  return state.viewHistoryByScope.get(viewScope(state)) ?? []
}

function setViewHistory(state: ShellState, history: readonly Place[]): void {
  shell.setState({ viewHistoryByScope: new Map(state.viewHistoryByScope).set(viewScope(state), history) })
}
