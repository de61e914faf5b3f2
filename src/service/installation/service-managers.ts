import { homedir, platform, userInfo } from 'node:os'
import { detachedPrograms } from './detached-programs'
import type { Installation } from './installation'
import { launchdAgents } from './launchd-agents'
import type { Program } from './running-programs'
import { keepsProgramsAfterLogout, systemdUnits } from './systemd-units'

/** Who starts the programs, and the service again after a fault and at the next start of the machine. */
export interface ServiceManager {
  isRegistered(): boolean
  register(): Promise<void>
  unregister(): void
  start(program: Program): Promise<void>
  /** Ends a program in such a way that it is not started again. */
  stop(program: Program): Promise<void>
}

/** The manager for a new installation. */
export async function chooseServiceManager(installation: Installation): Promise<ServiceManager> {
  // The system's own managers know their units by account, and another home folder is another installation.
  if (homedir() !== userInfo().homedir) return detachedPrograms(installation)
  if (platform() === 'darwin') return launchdAgents(installation)
  return (await keepsProgramsAfterLogout()) ? systemdUnits(installation) : detachedPrograms(installation)
}

/** The manager that the present installation was made with. */
export function presentServiceManager(installation: Installation): ServiceManager {
  const system = platform() === 'darwin' ? launchdAgents(installation) : systemdUnits(installation)
  return system.isRegistered() ? system : detachedPrograms(installation)
}
