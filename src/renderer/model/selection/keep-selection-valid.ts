import { shallow } from 'zustand/vanilla/shallow'
import type { Selection } from '../../../domain/workspaces/initial-selection'
import { validSelection } from '../../../domain/workspaces/valid-selection'
import { currentTab } from '../state/selectors'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { canStandInFront, currentSelection, frontKey, SPLIT_TREE, show, zoomedPaneId } from './front-view'
import { leaveClosedElsewhere } from './leaf-keyboard'
import { showNextViewAfterClose } from './view-history'
import { selectionBeside, showWorkbenchGroup } from './workbench-groups'

/** One repair may call for the next. Of what no machine should send, two could call for each other for ever. */
const MOST_REPAIRS_AT_ONCE = 10

/** Selects anew whenever what was selected, or stood in front, is gone. */
export function keepSelectionValid(): () => void {
  let repairs = 0
  const repair = () => {
    if (repairs === MOST_REPAIRS_AT_ONCE) return
    repairs++
    try {
      repairSelection()
    } finally {
      repairs--
    }
  }
  return shell.subscribe(
    state => [
      state.snapshot,
      state.connectionState,
      state.frontView,
      state.workbenchLayout,
      canStandInFront(state, state.frontView),
      ...Object.values(currentSelection(state)),
    ],
    repair,
    { equalityFn: shallow, fireImmediately: true },
  )
}

function repairSelection(): void {
  const state = shell.getState()
  const { snapshot, frontView } = state
  const selection = currentSelection(state)
  const valid = validPlace(state)
  if (!shallow(valid, selection)) {
    const view = valid.workspaceId === selection.workspaceId ? frontView : SPLIT_TREE
    const key = frontKey(state)
    const isLeft = key !== frontKey({ ...state, frontView: view, selectedPaneId: valid.paneId })
    // What this window closes itself is not in front any more.
    if (snapshot && key !== null && isLeft) leaveClosedElsewhere(key)
    show(valid, view)
  } else if (!canStandInFront(state, frontView)) {
    if (snapshot) showNextViewAfterClose(snapshot)
  } else if (isZoomOver(state)) {
    show(selection)
  } else if (frontView.kind === 'split-tree' && selection.sessionTabId === null) {
    const group = state.workbenchLayout.groups.at(-1)
    if (snapshot && group) showWorkbenchGroup(group.id)
  }
}

function validPlace(state: ShellState): Selection {
  const { snapshot, frontView, selectedWorkspaceId } = state
  if (frontView.kind !== 'leaf' || !canStandInFront(state, frontView)) {
    return validSelection(snapshot, currentSelection(state))
  }
  const selection = selectionBeside(state, frontView.leafId)
  const valid = validSelection(snapshot, selection)
  // A leaf of no workspace stays in front without a terminal, too.
  const leavesItsScope = selectedWorkspaceId === null && valid.workspaceId !== null
  return leavesItsScope ? { workspaceId: null, sessionTabId: null, paneId: null } : valid
}

function isZoomOver(state: ShellState): boolean {
  const paneId = zoomedPaneId(state)
  if (paneId === null) return false
  const panes = currentTab(state)?.panes ?? []
  return panes.length < 2 || !panes.some(({ id }) => id === paneId) || state.connectionState !== 'connected'
}
