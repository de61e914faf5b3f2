import { setTimeout as sleep } from 'node:timers/promises'
import { findForegroundProcess } from './foreground-process'

const PATIENCE_MS = 5000
const LOOK_EVERY_MS = 50

/**
 * Tells the shell and the program in the foreground that their terminal has gone, as the system does, and ends them if
 * they stay. Programs that were detached from the terminal run on. `leader` is the process started in it.
 */
export async function hangUp(leader: number): Promise<void> {
  const foreground = await findForegroundProcess(leader)
  const groups = [...new Set([leader, foreground?.processId ?? leader])]
  for (const group of groups) {
    signal(group, 'SIGHUP')
    // A stopped program cannot hear.
    signal(group, 'SIGCONT')
  }
  const end = performance.now() + PATIENCE_MS
  while (groups.some(group => signal(group, 0))) {
    if (performance.now() > end) {
      for (const group of groups) signal(group, 'SIGKILL')
      return
    }
    await sleep(LOOK_EVERY_MS)
  }
}

/** Whether the group still has a process. */
function signal(group: number, name: NodeJS.Signals | 0): boolean {
  try {
    process.kill(-group, name)
    return true
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}
