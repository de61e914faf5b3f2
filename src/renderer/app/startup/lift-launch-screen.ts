import { isStartupReady } from '../../../domain/startup/startup-readiness'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { stateReached } from '../../model/state/state-reached'

/** As long as the style sheet lets it fade, which is also the least time for which it is seen. */
const FADE_MS = 280

/** Begins with the page, and is over when the window is there to be used. */
export async function liftLaunchScreen(): Promise<void> {
  await Promise.all([stateReached(isReady), loadMainWindow(), document.fonts.ready])
  // The first frame after a change draws it, the second one shows it.
  await nextFrame()
  await nextFrame()
  shell.setState({ launchPhase: 'leaving' })
  await new Promise(resolve => setTimeout(resolve, FADE_MS))
  shell.setState({ launchPhase: 'hidden' })
}

export const loadMainWindow = () => import('../window/main-window')

function isReady(state: ShellState): boolean {
  return isStartupReady({ ...state, languagePickerOpen: state.languageOnboarding?.pending === true })
}

function nextFrame(): Promise<unknown> {
  return new Promise(resolve => requestAnimationFrame(resolve))
}
