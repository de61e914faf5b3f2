import { homedir } from 'node:os'
import { serviceLocations } from '../../domain/service/service-locations'

const { socket, bundle, service, keeper } = serviceLocations(homedir(), process.platform === 'darwin')

export const LOCAL_SOCKET_PATH = socket
/** Only macOS has it. */
export const installedLocalServiceBundlePath = bundle
export const installedLocalServicePath = service
export const installedKeeperPath = keeper
