/*
 * Watches the shell store and moves the selection or the front view on when they no longer hold.
 * Each run works out which place is still valid; if it differs from the selection, that place or
 * the next view from the history is shown. With a valid selection it looks in turn for a front
 * view that cannot stand there, a zoom that is over and a split tree without a terminal, and
 * handles just the first that applies.
 */
import { shallow } from 'zustand/vanilla/shallow'
import type { Selection } from '../../../domain/workspaces/initial-selection'
import { validSelection } from '../../../domain/workspaces/valid-selection'
import { currentTab } from '../state/selectors'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import {
  canStandInFront,
  currentPlace,
  currentSelection,
  frontKey,
  SPLIT_TREE,
  show,
  zoomedPaneId,
} from './front-view'
import { leaveClosedElsewhere } from './leaf-keyboard'
import { isEmptyPlace, showNextViewAfterClose } from './view-history'
import { selectionBeside, showWorkbenchGroup } from './workbench-groups'

/** One repair may call for the next. Of what no machine should send, two could call for each other for ever. */
const MOST_REPAIRS_AT_ONCE = 10

const NO_TERMINAL: Selection = { workspaceId: null, sessionTabId: null, paneId: null }

/** Selects anew whenever what was selected, or stood in front, is gone. */
export function keepSelectionValid(): () => void {
  // Counts depth, not a total: Zustand runs listeners inside setState, so a repair that changes
  // the store starts the next one before it returns.
  let repairs = 0
  const repair = () => {
    if (repairs === MOST_REPAIRS_AT_ONCE) return
    repairs++
    try {
      repairSelection()
    } finally {
      // Also after a throw, or ten failures would end all repairs for good.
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
    const staysInScope = valid.workspaceId === selection.workspaceId
    const view = staysInScope ? frontView : SPLIT_TREE
    const key = frontKey(state)
    // leaveClosedElsewhere acts only while this key is still the front one in the store, so it has
    // to run before anything else is shown.
    const isLeft = key !== frontKey({ ...state, frontView: view, selectedPaneId: valid.paneId })
    // What this window closes itself is not in front any more.
    if (snapshot && key !== null && isLeft) leaveClosedElsewhere(key)
    const isLastTerminalGone = staysInScope && isEmptyPlace({ selection: valid, frontView: view })
    if (snapshot && isLastTerminalGone) showNextViewAfterClose(snapshot)
    else show(valid, view)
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
  const isLeafInFront = frontView.kind === 'leaf' && canStandInFront(state, frontView)
  const selection = isLeafInFront ? selectionBeside(state, frontView.leafId) : currentSelection(state)
  const valid = validSelection(snapshot, selection)
  // With no workspace selected and 'w1' found valid, temporary views that are left win:
  // NO_TERMINAL keeps workspaceId null, so repairSelection does not leave for the split tree of
  // 'w1'.
  const leavesTemporaryTabs = selectedWorkspaceId === null && valid.workspaceId !== null
  return leavesTemporaryTabs && isAmongTemporaryViews(state) ? NO_TERMINAL : valid
}

/** Whether the user has been at the temporary tabs, where every window begins, and anything is left there. */
function isAmongTemporaryViews(state: ShellState): boolean {
  if (isEmptyPlace(currentPlace(state))) return false
  const { frontView, workbenchLayout } = state
  return (
    workbenchLayout.items.length > 0 || (frontView.kind === 'covering' && canStandInFront(state, frontView))
  )
}

/**
 * A tab that goes from two panes to one ends its zoom (1 < 2), as does a missing tab, which counts
 * as no panes, or a connection state other than 'connected'.
 */
function isZoomOver(state: ShellState): boolean {
  const paneId = zoomedPaneId(state)
  if (paneId === null) return false
  const panes = currentTab(state)?.panes ?? []
  return panes.length < 2 || !panes.some(({ id }) => id === paneId) || state.connectionState !== 'connected'
}
