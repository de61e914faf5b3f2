import { shallow } from 'zustand/vanilla/shallow'
import type { Selection } from '../../../domain/workspaces/initial-selection'
import type { FrontView, Place, ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { coveringKindOf, leafItem } from '../views/view-kinds'

export const SPLIT_TREE: FrontView = { kind: 'split-tree' }

/** The one way to change what the window shows. Whatever was in front gives way. */
export function show(selection: Selection, frontView: FrontView = SPLIT_TREE): void {
  const before = shell.getState().frontView
  shell.setState({
    selectedWorkspaceId: selection.workspaceId,
    selectedSessionTabId: selection.sessionTabId,
    selectedPaneId: selection.paneId,
    // Whoever waits knows by the same object that the user has not moved on.
    frontView: shallow(before, frontView) ? before : frontView,
  })
}

export function currentSelection(state: ShellState): Selection {
  return {
    workspaceId: state.selectedWorkspaceId,
    sessionTabId: state.selectedSessionTabId,
    paneId: state.selectedPaneId,
  }
}

export function currentPlace(state: ShellState): Place {
  return { selection: currentSelection(state), frontView: state.frontView }
}

export function zoomedPaneId({ frontView }: ShellState): string | null {
  return frontView.kind === 'zoomed-pane' ? frontView.paneId : null
}

/** The leaf of the workbench's layout that is in front. */
export function frontLeafId({ frontView, selectedPaneId }: ShellState): string | null {
  if (frontView.kind === 'covering') return null
  return frontView.kind === 'leaf' ? frontView.leafId : selectedPaneId
}

/** The key of the view that covers the canvas. */
export function coveringKey({ frontView }: ShellState): string | null {
  return frontView.kind === 'covering' ? frontView.key : null
}

/** What the user sees and uses, whichever of the two it is. */
export function frontKey(state: ShellState): string | null {
  return coveringKey(state) ?? frontLeafId(state)
}

/** Whether it is open in the shown workspace. Terminals always are. */
export function canStandInFront(state: ShellState, view: FrontView): boolean {
  if (view.kind === 'leaf') return leafItem(state, view.leafId) !== undefined
  if (view.kind !== 'covering') return true
  const kind = coveringKindOf(view.key)
  return kind !== undefined && (kind.canShow?.(state, view.key) || kind.tabs(state).includes(view.key))
}

export function showCoveringView(key: string): void {
  const selection = coveringKindOf(key)?.selection?.(key) ?? currentSelection(shell.getState())
  show(selection, { kind: 'covering', key })
}
