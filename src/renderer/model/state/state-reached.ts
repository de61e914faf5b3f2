import type { ShellState } from './shell-state'
import { shell } from './shell-store'

/** Ends as soon as the page's state is as wanted, at once if it is so already. */
export async function stateReached(isWanted: (state: ShellState) => boolean): Promise<void> {
  if (isWanted(shell.getState())) return
  await new Promise<void>(resolve => {
    const unsubscribe = shell.subscribe(state => {
      if (!isWanted(state)) return
      unsubscribe()
      resolve()
    })
  })
}
