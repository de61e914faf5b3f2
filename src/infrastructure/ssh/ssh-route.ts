import { homedir } from 'node:os'
import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import type { LocalConnectionOverride } from '../../domain/machines/local-connection-override'
import { finishOpenSSH, startOpenSSH } from './openssh-process'
import { sshEndpoint } from './ssh-options'

const LIMIT_MS = 10_000

export interface SSHDestination {
  host: string
  port: number
  user?: string
  proxyJump?: string
}

/** Where a destination leads once the user's ssh configuration has had its say. */
interface SSHRoute {
  /** The user and the host, as ssh names them when it asks for a password. */
  login: string
  /** Neither an alias nor behind another host. */
  isDirect: boolean
}

export function destinationOf(profile: ConnectionProfile, override: LocalConnectionOverride): SSHDestination {
  const { sshPort: port, sshUsername: user } = profile
  return { host: sshEndpoint(profile, override), port, user, proxyJump: override.proxyJump }
}

export function destinationArgs({ host, port, user, proxyJump }: SSHDestination): string[] {
  return ['-p', String(port), ...(user ? ['-l', user] : []), ...(proxyJump ? ['-J', proxyJump] : []), host]
}

export async function resolveRoute(destination: SSHDestination): Promise<SSHRoute> {
  const output = await readSettings(destination)
  const setting = (name: string) => new RegExp(`^${name} (.+)$`, 'm').exec(output)?.[1]
  const host = setting('hostname')
  const keyName = setting('hostkeyalias')
  return {
    login: `${setting('user')}@${keyName ?? host}`,
    isDirect:
      host === destination.host.toLowerCase() &&
      !keyName &&
      !setting('proxyjump') &&
      !setting('proxycommand'),
  }
}

/** The files in which ssh looks for a key when none is chosen. Not all of them are there. */
export async function identityFilesFor(destination: SSHDestination): Promise<string[]> {
  const found = (await readSettings(destination)).matchAll(/^identityfile (.+)$/gm)
  return Array.from(found, ([, path]) => path!.replace(/^~(?=\/)/, () => homedir()))
}

/** Asks ssh, which connects to nothing for this. */
async function readSettings(destination: SSHDestination): Promise<string> {
  const child = startOpenSSH('ssh', ['-T', '-G', ...destinationArgs(destination)])
  const { ending, output, errors } = await finishOpenSSH(child, LIMIT_MS)
  if (ending !== 0) throw new Error(errors || 'The SSH configuration could not be read.')
  return output
}
