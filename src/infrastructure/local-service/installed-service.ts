import { homedir } from 'node:os'
import { join } from 'node:path'

const dataFolder = join(homedir(), 'Library/Application Support/QuilfenSSH')
const linuxBuild = join(homedir(), '.local/lib/quilfen-service/current')
const isMac = process.platform === 'darwin'

export const LOCAL_SOCKET_PATH = join(dataFolder, 'run/service.sock')

/** Privacy grants hang on this path: no update may move or rename the bundle. Only macOS has it. */
export const installedLocalServiceBundlePath = join(dataFolder, 'service/Quilfen Service.app')

export const installedLocalServicePath = isMac
  ? join(installedLocalServiceBundlePath, 'Contents/MacOS/quilfen-service')
  : join(linuxBuild, 'quilfen-service')

export const installedKeeperPath = isMac
  ? join(dataFolder, 'service/current/quilfen-session-keeper')
  : join(linuxBuild, 'quilfen-session-keeper')
