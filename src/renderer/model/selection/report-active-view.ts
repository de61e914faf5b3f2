import { shallow } from 'zustand/vanilla/shallow'
import { shell } from '../state/shell-store'

/** Keeps the service informed of what the user looks at, which is where the next window begins. */
export function reportActiveView(): () => void {
  return shell.subscribe(
    ({ connectionState, selectedWorkspaceId, selectedSessionTabId, selectedPaneId }) =>
      [connectionState, selectedWorkspaceId, selectedSessionTabId, selectedPaneId] as const,
    ([connectionState, workspaceId, sessionTabId, paneId]) => {
      if (connectionState !== 'connected' || !sessionTabId || !paneId) return
      // The next change says it again.
      quilfen.setActiveView(workspaceId, sessionTabId, paneId).catch(() => {})
    },
    { equalityFn: shallow },
  )
}
