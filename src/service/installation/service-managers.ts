import { platform } from 'node:os'
import { isAccountHome } from '../resolved-path'
import { detachedPrograms } from './detached-programs'
import type { Installation } from './installation'
import { launchdAgents } from './launchd-agents'
import type { ServiceManager } from './service-manager'
import { keepsProgramsAfterLogout, systemdUnits } from './systemd-units'

/** The manager for a new installation. */
export async function chooseServiceManager(installation: Installation): Promise<ServiceManager> {
  // The system's own managers know their units by account, and another home folder is another installation.
  if (!isAccountHome()) return detachedPrograms(installation)
  if (platform() === 'darwin') return launchdAgents(installation)
  return (await keepsProgramsAfterLogout()) ? systemdUnits(installation) : detachedPrograms(installation)
}

/** The manager that the present installation was made with. */
export function presentServiceManager(installation: Installation): ServiceManager {
  const system = platform() === 'darwin' ? launchdAgents(installation) : systemdUnits(installation)
  return system.isRegistered() ? system : detachedPrograms(installation)
}
