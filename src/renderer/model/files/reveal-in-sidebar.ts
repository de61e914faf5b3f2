import { pathInWorktree } from '../../../domain/git/worktree-context'
import { worktrees } from '../folders/repository'
import { changePreferences } from '../preferences/change-preferences'
import { featureStore } from '../state/feature-store'
import { machineId } from '../state/selectors'
import { shell } from '../state/shell-store'

/** The newest wish to see a path. It waits until the explorer takes it. */
export const revealRequest = featureStore<{ machineId: string; path: string } | null>(() => null)

/** Takes the explorer to a path of the shown machine, now or when it is next opened. */
export function revealInFileSidebar(path: string): void {
  const state = shell.getState()
  const shownPath = pathInWorktree(worktrees(state), path)
  revealRequest.setState({ machineId: machineId(state), path: shownPath }, true)
}

/** Does the same, and brings the explorer into view. */
export function showInFileSidebar(path: string): void {
  changePreferences({ fileSidebarOpen: true, fileSidebarSection: 'files' })
  revealInFileSidebar(path)
}
