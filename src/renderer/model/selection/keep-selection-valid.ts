import { shallow } from 'zustand/vanilla/shallow'
import { validSelection } from '../../../domain/workspaces/valid-selection'
import { currentTab } from '../state/selectors'
import type { FrontView, ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { currentSelection, SPLIT_TREE, show } from './front-view'

/** Selects anew whenever what was selected, or stood in front, is gone. */
export function keepSelectionValid(): () => void {
  return shell.subscribe(
    state => [
      state.snapshot,
      state.connectionState,
      state.frontView,
      ...Object.values(currentSelection(state)),
    ],
    repairSelection,
    { equalityFn: shallow, fireImmediately: true },
  )
}

function repairSelection(): void {
  const state = shell.getState()
  const selection = currentSelection(state)
  const valid = validSelection(state.snapshot, selection)
  const frontView = validFrontView(state)
  if (!shallow(valid, selection) || frontView !== state.frontView) show(valid, frontView)
}

/** The split tree stands in for whatever can be shown no longer. */
function validFrontView(state: ShellState): FrontView {
  const { frontView, connectionState } = state
  switch (frontView.kind) {
    case 'split-tree':
      return frontView
    case 'zoomed-pane': {
      const panes = currentTab(state)?.panes ?? []
      const isThere = panes.length > 1 && panes.some(({ id }) => id === frontView.paneId)
      return isThere && connectionState === 'connected' ? frontView : SPLIT_TREE
    }
  }
}
