import type { Selection } from '../../../domain/workspaces/initial-selection'
import type { FrontView, ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'

export const SPLIT_TREE: FrontView = { kind: 'split-tree' }

/** The one way to change what the window shows. Whatever was in front gives way. */
export function show(selection: Selection, frontView: FrontView = SPLIT_TREE): void {
  shell.setState({
    selectedWorkspaceId: selection.workspaceId,
    selectedSessionTabId: selection.sessionTabId,
    selectedPaneId: selection.paneId,
    frontView,
  })
}

export function currentSelection(state: ShellState): Selection {
  return {
    workspaceId: state.selectedWorkspaceId,
    sessionTabId: state.selectedSessionTabId,
    paneId: state.selectedPaneId,
  }
}

export function zoomedPaneId({ frontView }: ShellState): string | null {
  return frontView.kind === 'zoomed-pane' ? frontView.paneId : null
}
