import { shallow } from 'zustand/vanilla/shallow'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { leafItem } from '../views/view-kinds'

/** Keeps the service informed of what the user looks at, which is where the next window begins. */
export function reportActiveView(): () => void {
  return shell.subscribe(
    state =>
      [
        state.connectionState,
        state.selectedWorkspaceId,
        state.selectedSessionTabId,
        state.selectedPaneId,
        isPageInFront(state),
      ] as const,
    ([connectionState, workspaceId, sessionTabId, paneId, isPage]) => {
      if (connectionState !== 'connected' || !sessionTabId || !paneId || isPage) return
      // The next change says it again.
      quilfen.setActiveView(workspaceId, sessionTabId, paneId).catch(() => {})
    },
    { equalityFn: shallow },
  )
}

/** Browser pages are told of on their own. */
function isPageInFront(state: ShellState): boolean {
  const { frontView } = state
  return frontView.kind === 'leaf' && leafItem(state, frontView.leafId)?.kind === 'browser'
}
