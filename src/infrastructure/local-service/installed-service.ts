import { readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { serviceLocations } from '../../domain/service/service-locations'

const { serviceId, socket, node, service, keeper } = serviceLocations(
  homedir(),
  process.platform === 'darwin',
)

export const LOCAL_SOCKET_PATH = socket
/** Only a Mac has it there, and grants it access to files. */
export const installedNodePath = node
export const installedLocalServicePath = service
export const installedKeeperPath = keeper

/** Nothing before this computer has a service. */
export function readLocalServiceId(): string | undefined {
  try {
    return readFileSync(serviceId, 'utf8').trim()
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
}
