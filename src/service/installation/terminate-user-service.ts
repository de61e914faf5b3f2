import { rmSync } from 'node:fs'
import { homedir } from 'node:os'
import { answers } from '../connections/listen-alone'
import { connectKeeper } from '../keeper/link/connect-keeper'
import { withinTime } from '../requests/failure'
import { servicePaths } from '../service-paths'
import { endProgram, startedByHand } from './end-program'
import { installationIn } from './installation'
import { withInstallationLock } from './installation-lock'
import { presentServiceManager } from './service-managers'

/** Longer than programs get to end by themselves. */
const LONGEST_ENDING_MS = 8000

/** Ends the service, every terminal and the keeper. What is installed and stored stays. */
export function terminateUserService(): Promise<void> {
  const home = homedir()
  return withInstallationLock(home, () => terminate(home))
}

async function terminate(home: string): Promise<void> {
  const installation = installationIn(home)
  const manager = presentServiceManager(installation)
  const { socket, keeperSocket, toolSocket } = servicePaths(home)
  // The service goes first: it would start the keeper again.
  await endProgram('service', installation, manager)
  if (await answers(socket)) throw startedByHand()
  const ended = connectKeeper(keeperSocket).then(keeper => keeper.terminate())
  // A keeper that is ending already, or that the link does not reach, is ended as a process.
  await withinTime(ended, LONGEST_ENDING_MS).catch(() => {})
  await endProgram('keeper', installation, manager)
  manager.unregister()
  for (const path of [socket, keeperSocket, toolSocket]) rmSync(path, { force: true })
}
