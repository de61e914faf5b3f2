import { existsSync } from 'node:fs'
import { dirname } from 'node:path'
import { errorMessage } from '../../domain/error-message'
import { installedKeeperPath } from '../../infrastructure/local-service/installed-service'
import { startLocalServiceForCurrentBuild } from '../../infrastructure/local-service/local-service'
import { computer } from '../../shell/application'

/** Whoever sets the application up wants its service, too. About one that is there already, the window asks. */
export async function setUpLocalService(): Promise<void> {
  const folder = dirname(installedKeeperPath)
  if (existsSync(folder)) return
  console.log(`Installing the service that keeps your terminals, in ${dirname(folder)}…`)
  try {
    await startLocalServiceForCurrentBuild(computer)
  } catch (error) {
    // The window offers it again, and other machines can be used without it.
    console.error(errorMessage(error))
  }
}
