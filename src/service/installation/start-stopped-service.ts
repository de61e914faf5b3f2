import { existsSync } from 'node:fs'
import { answers } from '../connections/listen-alone'
import { servicePaths } from '../service-paths'
import { endProgram } from './end-program'
import { installationIn } from './installation'
import { withInstallationLock } from './installation-lock'
import { presentServiceManager } from './service-managers'
import { untilServiceAnswers } from './until-service-answers'

/** Where nothing looks after a user's programs, the installed service is gone after a fault or a restart. */
export async function startStoppedService(home: string): Promise<void> {
  const installation = installationIn(home)
  if (!existsSync(installation.current)) return
  const { socket } = servicePaths(home)
  await withInstallationLock(home, async () => {
    if (await answers(socket)) return
    const manager = presentServiceManager(installation)
    // One whose socket was removed runs on, and nobody would start another beside it.
    await endProgram('service', installation, manager)
    await manager.start('service')
    await untilServiceAnswers(socket)
  })
}
