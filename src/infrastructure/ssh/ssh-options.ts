import { type ConnectionProfile, HOST_NAME, validateProfile } from '../../domain/machines/connection-profile'
import {
  connectionEndpoint,
  type LocalConnectionOverride,
} from '../../domain/machines/local-connection-override'
import { shellArgument } from '../../domain/terminals/shell-argument'

/** This device's choices about a machine, and what has been prepared for reaching it. It holds no secret. */
export interface SSHOverride extends LocalConnectionOverride {
  knownHostsFile?: string
  hostKeyAlgorithms?: string[]
  /** The socket of an agent that takes the place of the user's. */
  identityAgent?: string
  askpass?: PasswordAdapter
  /** For what is mostly text. On a quick line it would only hold up files. */
  isCompressed?: boolean
}

/** The program that ssh asks for the password, and what it needs to know. */
export interface PasswordAdapter {
  path: string
  /** Of the next ssh. No two have the same. */
  environment(): Record<string, string>
}

/** Options that can be used until the lease is disposed of, which a quit does, too. */
export interface SSHLease {
  override: SSHOverride
  dispose(): void
}

/** Comes before what a command itself says. */
export const OUTPUT_BEGINS = 'quillfen-output-begins\n'

/** The arguments with which ssh runs a command for a POSIX shell, whichever shell logs in and whatever its profile says. */
export function buildOpenSSHArgs(
  profile: ConnectionProfile,
  override: SSHOverride,
  command: string,
): string[] {
  return [
    ...buildOpenSSHBaseArgs(profile, override),
    // What the user has for logins by hand prints into our output, or wants ports that are taken by now.
    ...sshOptions('PermitLocalCommand=no', 'ClearAllForwardings=yes'),
    sshEndpoint(profile, override),
    `exec sh -c ${shellArgument(`echo ${OUTPUT_BEGINS.trim()}; ${command}`)}`,
  ]
}

export const TUNNEL_READY = 'quillfen-tunnel-ready'

/**
 * The arguments with which ssh runs nothing and only carries connections.
 * @param forwarding such as what `forwardPort` gives
 */
export function buildTunnelArgs(
  profile: ConnectionProfile,
  override: SSHOverride,
  forwarding: readonly string[],
): string[] {
  return [
    // ssh refuses it after a `SessionType`.
    '-N',
    ...buildOpenSSHBaseArgs(profile, override),
    ...sshOptions(
      // It would also give up when a port of the user's own configuration is taken, as by our other connections.
      'ExitOnForwardFailure=no',
      // ssh runs this when it listens wherever it can.
      'PermitLocalCommand=yes',
      `LocalCommand=echo ${TUNNEL_READY}`,
      // Whatever the level, it says then why a connection was not carried.
      'LogVerbose=*:channel_input_open_failure():*',
    ),
    ...forwarding,
    sshEndpoint(profile, override),
  ]
}

/** Leads from the local port to one that the machine can reach. */
export function forwardPort(localPort: number, remoteHost: string, remotePort: number): string[] {
  if (!/^[A-Za-z0-9._:%-]{1,253}$/.test(remoteHost)) throw new Error('Invalid remote route host.')
  const target = remoteHost.includes(':') ? `[${remoteHost}]` : remoteHost
  return ['-L', `127.0.0.1:${localPort}:${target}:${remotePort}`]
}

/** A SOCKS proxy on the local port. Names are resolved on the machine. */
export function forwardDynamically(localPort: number): string[] {
  return ['-D', `127.0.0.1:${localPort}`]
}

/** For every ssh that connects, whatever the user has configured for logins by hand. */
export const CONNECTION_WORDS = [
  '-T',
  ...sshOptions(
    // Before 8.7 ssh doesn't know all of these. A list of their names would replace the user's own.
    'IgnoreUnknown=*',
    'ConnectTimeout=10',
    // A connection that the user has open may lead elsewhere, shows no key to compare, and would keep our ports.
    'ControlPath=none',
    // Each of these would let ssh trust a key that nobody has pinned.
    'NoHostAuthenticationForLocalhost=no',
    'KnownHostsCommand=none',
    'VerifyHostKeyDNS=no',
    'RemoteCommand=none',
    'SessionType=default',
    'StdinNull=no',
    'ForkAfterAuthentication=no',
    // Nothing there would use them, and a server that was taken over could for as long as a window is open.
    'ForwardAgent=no',
    'ForwardX11=no',
    // By its words a failure is judged, and neither a banner nor a drawn key is one.
    'LogLevel=ERROR',
  ),
]

/** The options of every ssh that logs in. The user's own configuration stays in force beneath them. */
function buildOpenSSHBaseArgs(profile: ConnectionProfile, override?: SSHOverride): string[] {
  validateProfile(profile)
  const {
    identityReference,
    knownHostsFile,
    hostKeyAlgorithms,
    proxyJump,
    identityAgent,
    askpass,
    isCompressed,
  } = override ?? {}
  const words = [
    ...CONNECTION_WORDS,
    ...sshOptions(
      `BatchMode=${askpass ? 'no' : 'yes'}`,
      'StrictHostKeyChecking=yes',
      'UpdateHostKeys=no',
      'ServerAliveInterval=15',
      'ServerAliveCountMax=3',
    ),
    ...['-p', String(profile.sshPort), '-l', profile.sshUsername],
  ]
  if (identityReference) {
    if (!identityReference.startsWith('/')) throw new Error('SSH identity path must be absolute.')
    words.push('-i', identityReference)
    // An agent's many keys would use up the tries. It still signs for the file whose key it holds.
    if (!identityAgent) words.push(...sshOptions('IdentitiesOnly=yes'))
  }
  if (knownHostsFile) words.push(...knownHostsOptions(knownHostsFile))
  if (hostKeyAlgorithms?.length) {
    if (!hostKeyAlgorithms.every(name => /^[A-Za-z0-9@._+-]+$/.test(name))) {
      throw new Error('SSH host-key algorithm is invalid.')
    }
    words.push(...sshOptions(`HostKeyAlgorithms=${hostKeyAlgorithms.join(',')}`))
  }
  if (proxyJump) words.push('-J', proxyJump)
  if (isCompressed) words.push(...sshOptions('Compression=yes'))
  if (override && override.useSSHAgent !== true) words.push(...sshOptions('IdentityAgent=none'))
  // It holds a key that the user's configuration knows nothing of.
  if (identityAgent) {
    words.push(
      ...sshOptions(
        `IdentityAgent=${quotedPath(identityAgent)}`,
        'IdentitiesOnly=no',
        'PubkeyAuthentication=yes',
        'PreferredAuthentications=publickey',
      ),
    )
  }
  if (askpass) {
    words.push(
      ...sshOptions(
        'PasswordAuthentication=yes',
        'KbdInteractiveAuthentication=yes',
        // Some servers want a key as well.
        `PreferredAuthentications=${identityReference ? 'publickey,' : ''}password,keyboard-interactive`,
        'NumberOfPasswordPrompts=1',
      ),
    )
  }
  return words
}

/**
 * Without this computer's language, which ssh mostly passes on: the service that it starts there, and with it every
 * terminal, would keep it, though the machine may not know it.
 */
export function buildSSHEnvironment({ askpass }: SSHOverride): NodeJS.ProcessEnv {
  const own = Object.entries(process.env).filter(([name]) => !/^(LANG|LANGUAGE|LC_.*)$/.test(name))
  const environment = Object.fromEntries(own)
  if (!askpass) return environment
  return {
    ...environment,
    ...askpass.environment(),
    DISPLAY: process.env.DISPLAY || ':0',
    SSH_ASKPASS: askpass.path,
    SSH_ASKPASS_REQUIRE: 'force',
  }
}

/** The address to dial, fit to stand on a command line. */
export function sshEndpoint(profile: ConnectionProfile, override: LocalConnectionOverride): string {
  return requireEndpoint(connectionEndpoint(profile, override))
}

/** Names also come from the network. OpenSSH would take one that begins with "-" for an option. */
export function requireEndpoint(host: string): string {
  if (!HOST_NAME.test(host) || host.startsWith('-')) throw new Error('Invalid SSH endpoint.')
  return host
}

/** Makes this file the only one that ssh looks into. */
export function knownHostsOptions(path: string): string[] {
  if (!path.startsWith('/')) throw new Error('SSH known-hosts path must be absolute.')
  return sshOptions(`UserKnownHostsFile=${quotedPath(path)}`, 'GlobalKnownHostsFile=/dev/null')
}

export function sshOptions(...settings: string[]): string[] {
  return settings.flatMap(setting => ['-o', setting])
}

/** For ssh's configuration, where blanks part paths and "%" begins a placeholder. */
function quotedPath(path: string): string {
  return `"${path.replace(/["\\]/g, '\\$&').replaceAll('%', '%%')}"`
}
