import { setTimeout as sleep } from 'node:timers/promises'
import { findForegroundId, isProcessRunning } from './foreground-process'

const PATIENCE_MS = 5000
const LOOK_EVERY_MS = 50

/**
 * Tells the shell and the program in the foreground that their terminal has gone, as the system does, and ends them if
 * they stay. Programs that were detached from the terminal run on. `leader` is the process started in it.
 */
export async function hangUp(leader: number): Promise<void> {
  const groups = new Set([leader, (await findForegroundId(leader)) ?? leader])
  for (const group of groups) {
    signalGroup(group, 'SIGHUP')
    // A stopped program cannot hear.
    signalGroup(group, 'SIGCONT')
  }
  const end = performance.now() + PATIENCE_MS
  for (const group of groups) {
    while (performance.now() < end && (await isProcessRunning(group))) await sleep(LOOK_EVERY_MS)
    if (await isProcessRunning(group)) signalGroup(group, 'SIGKILL')
  }
}

export function signalGroup(group: number, name: NodeJS.Signals): void {
  try {
    process.kill(-group, name)
  } catch (error) {
    // The group has ended, or belongs to somebody else by now.
    const { code } = error as NodeJS.ErrnoException
    if (code !== 'ESRCH' && code !== 'EPERM') throw error
  }
}
