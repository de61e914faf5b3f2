import { setTimeout as sleep } from 'node:timers/promises'
import type { Installation, Program } from './installation'
import { runningPrograms } from './running-programs'
import type { ServiceManager } from './service-manager'

const ASKED_FOR_MS = 10_000
const LONGEST_WAIT_MS = 12_000

/** Settles when no process of the program is left. Those that do not end when asked are ended by force. */
export async function endProgram(
  program: Program,
  installation: Installation,
  manager: ServiceManager,
): Promise<void> {
  // A manager that does not know the program, or is out of reach, leaves it to be ended as a process.
  await manager.stop(program).catch(() => {})
  const running = () => runningPrograms(installation, program)
  const started = performance.now()
  for (const { pid } of running()) signal(pid, 'SIGTERM')
  while (running().length > 0) {
    const waitedMs = performance.now() - started
    if (waitedMs > LONGEST_WAIT_MS) throw new Error(`The ${program} does not end.`)
    if (waitedMs > ASKED_FOR_MS) for (const { pid } of running()) signal(pid, 'SIGKILL')
    await sleep(20)
  }
}

/** For a service that answers though none of the installed programs runs. */
export function startedByHand(): Error {
  return new Error('A service that was started by hand still runs.')
}

function signal(pid: number, name: NodeJS.Signals): void {
  try {
    process.kill(pid, name)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ESRCH') throw error
  }
}
