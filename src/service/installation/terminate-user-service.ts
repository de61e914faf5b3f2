import { rmSync } from 'node:fs'
import { homedir } from 'node:os'
import { answers } from '../connections/listen-alone'
import { connectKeeper } from '../keeper/link/connect-keeper'
import { servicePaths } from '../service-paths'
import { endProgram } from './end-program'
import { installationIn } from './installation'
import { presentServiceManager } from './service-managers'

/** Ends the service, every terminal and the keeper. What is installed and stored stays. */
export async function terminateUserService(): Promise<void> {
  const home = homedir()
  const installation = installationIn(home)
  const manager = presentServiceManager(installation)
  const { socket, keeperSocket } = servicePaths(home)
  // The service goes first: it would start the keeper again.
  await endProgram('service', installation, manager)
  if (await answers(socket)) throw new Error('A service that was started by hand still runs.')
  if (await answers(keeperSocket)) {
    const keeper = await connectKeeper(keeperSocket)
    // A keeper that is ending already closes the link instead of answering.
    await keeper.terminate().catch(() => {})
  }
  await endProgram('keeper', installation, manager)
  manager.unregister()
  rmSync(socket, { force: true })
  rmSync(keeperSocket, { force: true })
}
