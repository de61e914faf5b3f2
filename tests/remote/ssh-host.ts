import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { join } from 'node:path'
import type { ConnectionProfile } from '../../src/domain/machines/connection-profile'
import {
  defaultOverride,
  type LocalConnectionOverride,
} from '../../src/domain/machines/local-connection-override'
import { endProcesses, processesWith, type RunningProcess } from '../driver/processes'
import { pretendAccount } from './pretend-account'
import { carry, type Line } from './test-line'

/** A host has no Node.js, and none of the agents that the person who runs the tests may have. */
const MISSING_PROGRAMS = /^(node|nodejs|npm|npx|corepack|claude|codex|gemini|opencode)$/

export interface HostOptions {
  /** Further lines of sshd's configuration. */
  settings?: string[]
  /** The words that stand before sshd, such as those that enter another network. */
  wrapper?: string[]
  /** The account's login shell, if not bash. */
  shell?: string
}

/** A real sshd on loopback with one account, which changes nothing on this computer. The caller stops it. */
export async function startSSHHost(options: HostOptions = {}): Promise<SSHHost> {
  const host = new SSHHost(options)
  await host.listening
  return host
}

export class SSHHost {
  /** Short, because the service's socket lies in it. */
  readonly folder = mkdtempSync('/tmp/q-')
  readonly home = join(this.folder, 'h')
  readonly user = 'tester'
  readonly password = `pass ${randomUUID()}`
  /** The private key that logs in. */
  readonly keyFile = join(this.folder, 'id')
  /** Can be changed at any time, also under open connections. */
  readonly line: Line = { state: 'up', roundTripMs: 0, bitsPerSecond: Number.POSITIVE_INFINITY }
  readonly listening: Promise<unknown>
  /** How many bytes all clients together have sent. */
  receivedBytes = 0
  /** How many connections there were. */
  connections = 0
  /** The places of connections that are reset as by a busy server, counted from the next one, which has 0. */
  dropped: number[] = []

  readonly #mark = `QUILLFEN_TEST_RUN=${randomUUID()}`
  readonly #server = createServer({ noDelay: true, allowHalfOpen: true }, socket => this.#accept(socket))
  readonly #sessions = new Map<Socket, ChildProcess>()
  readonly #command: string[]
  readonly #environment: NodeJS.ProcessEnv

  constructor({ settings = [], wrapper = [], shell }: HostOptions) {
    const path = (name: string) => join(this.folder, name)
    makeKey(this.keyFile)
    this.changeHostKey()
    mkdirSync(this.home)
    linkPrograms(path('bin'))
    // A login shell gets its path from the system.
    writeFileSync(join(this.home, '.profile'), `PATH=${path('bin')}\nPS1='remote$ '\n`)
    writeFileSync(path('log'), '')
    const configuration = [
      ...settings,
      `HostKey ${path('host')}`,
      `AuthorizedKeysFile ${this.keyFile}.pub`,
      // The preferred exchange costs three times as much, at each of the many connections of a scan.
      'KexAlgorithms curve25519-sha256',
      'StrictModes no',
      'PermitRootLogin yes',
      `SetEnv PATH=${path('bin')} ${this.#mark}`,
    ]
    writeFileSync(path('config'), configuration.join('\n'))
    if (process.getuid?.() === 0) mkdirSync('/run/sshd', { recursive: true })
    const hash = execFileSync('openssl', ['passwd', '-6', '-stdin'], {
      input: this.password,
      encoding: 'utf8',
    })
    writeFileSync(path('hosts'), '127.0.0.1 localhost intranet.test\n')
    this.#environment = {
      ...pretendAccount(this.folder, this.user, this.home, hash.trim(), shell),
      NSS_WRAPPER_HOSTS: path('hosts'),
    }
    this.#command = [...wrapper, '/usr/sbin/sshd', '-i', '-f', path('config'), '-E', path('log')]
    this.listening = once(this.#server.listen(0, '127.0.0.1'), 'listening')
  }

  get port(): number {
    return (this.#server.address() as AddressInfo).port
  }

  get fingerprint(): string {
    return fingerprintOf(join(this.folder, 'host'))
  }

  /** Its line for a client's own known_hosts, which a jump host needs. */
  get knownHostsLine(): string {
    return `[127.0.0.1]:${this.port} ${readFileSync(join(this.folder, 'host.pub'), 'utf8')}`
  }

  /** A saved machine that leads here. With `override` it logs in by the key's file. */
  profile(changes: Partial<ConnectionProfile> = {}): ConnectionProfile {
    return {
      connectionId: randomUUID(),
      serviceId: '',
      displayName: 'Test host',
      hostnames: ['127.0.0.1'],
      hostKeyFingerprints: [this.fingerprint],
      sshUsername: this.user,
      sshPort: this.port,
      credentialId: '',
      credentialKind: 'device-key',
      operatingSystem: '',
      architecture: '',
      lastKnownServiceVersion: '',
      createdAtUnixMs: '1',
      updatedAtUnixMs: '1',
      ...changes,
    }
  }

  override({ connectionId }: ConnectionProfile): LocalConnectionOverride {
    return { ...defaultOverride(connectionId), identityReference: this.keyFile }
  }

  /**
   * Installs and starts the built service without an upload, for tests that are about something else. The variables
   * are those of a session of the host's own desktop.
   */
  installService(variables: Record<string, string> = {}): void {
    const resources = join(process.cwd(), 'dist/resources')
    const programs = join(resources, 'service/Quillfen Service.app/Contents/MacOS')
    const [name, value] = this.#mark.split('=') as [string, string]
    execFileSync(
      process.execPath,
      [
        join(programs, 'quilfen-service-files/quilfen-service.js'),
        'install-user-service',
        join(programs, 'quilfen-session-keeper'),
      ],
      {
        env: {
          HOME: this.home,
          PATH: join(this.folder, 'bin'),
          SHELL: '/bin/bash',
          [name]: value,
          ...variables,
        },
      },
    )
  }

  /** Resets every open connection. */
  cut(): void {
    for (const socket of this.#sessions.keys()) socket.resetAndDestroy()
  }

  changeHostKey(): void {
    makeKey(join(this.folder, 'host'))
  }

  /** What sshd has noted. */
  log(): string {
    return readFileSync(join(this.folder, 'log'), 'utf8')
  }

  /** What runs in the account: the service, its keeper, their shells. */
  processes(): RunningProcess[] {
    return processesWith(this.#mark)
  }

  async stop(): Promise<void> {
    this.#server.close()
    const ends = [...this.#sessions.values()].map(sshd => once(sshd, 'exit'))
    this.cut()
    await Promise.all(ends)
    await endProcesses(() => this.processes())
    rmSync(this.folder, { recursive: true, force: true })
  }

  /** No daemon runs: each connection gets an sshd of its own. */
  #accept(socket: Socket): void {
    socket.on('error', () => {})
    this.connections++
    const isDropped = this.dropped.includes(0)
    this.dropped = this.dropped.map(place => place - 1)
    if (isDropped || this.line.state === 'down') {
      socket.resetAndDestroy()
      return
    }
    const [program, ...words] = this.#command
    const sshd = spawn(program!, words, { env: this.#environment, stdio: ['pipe', 'pipe', 'ignore'] })
    this.#sessions.set(socket, sshd)
    sshd.stdin.on('error', () => {})
    sshd.on('exit', () => this.#sessions.delete(socket))
    socket.on('close', () => {
      sshd.stdin.destroy()
      sshd.stdout.destroy()
    })
    socket.on('data', chunk => {
      this.receivedBytes += chunk.length
    })
    carry(socket, sshd.stdin, this.line)
    carry(sshd.stdout, socket, this.line)
  }
}

export function makeKey(path: string, type = 'ed25519', passphrase = ''): void {
  for (const file of [path, `${path}.pub`]) rmSync(file, { force: true })
  const size = type === 'rsa' ? ['-b', '2048'] : []
  execFileSync('/usr/bin/ssh-keygen', ['-q', '-t', type, ...size, '-N', passphrase, '-f', path])
}

export function fingerprintOf(keyFile: string): string {
  return execFileSync('/usr/bin/ssh-keygen', ['-l', '-f', `${keyFile}.pub`], { encoding: 'utf8' }).split(
    ' ',
  )[1]!
}

function linkPrograms(folder: string): void {
  mkdirSync(folder)
  for (const name of readdirSync('/usr/bin')) {
    if (!MISSING_PROGRAMS.test(name)) symlinkSync(join('/usr/bin', name), join(folder, name))
  }
}
