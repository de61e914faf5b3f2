import { type ChildProcess, execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'

/**
 * A session bus that has nothing to do with the desktop, and starts nothing by itself. It lets programs hear of few things,
 * as real ones do after a long day. The caller stops it.
 */
export async function startPrivateBus(): Promise<PrivateBus> {
  const bus = new PrivateBus()
  await bus.listening
  return bus
}

export class PrivateBus {
  readonly folder = mkdtempSync(join(tmpdir(), 'quillfen-bus-'))
  /** What a program needs to find this bus. */
  readonly environment = { DBUS_SESSION_BUS_ADDRESS: `unix:path=${this.folder}/bus` }
  readonly listening: Promise<unknown>
  readonly #programs: ChildProcess[] = []

  constructor() {
    const configuration = join(this.folder, 'bus.conf')
    writeFileSync(
      configuration,
      `<busconfig><listen>${this.environment.DBUS_SESSION_BUS_ADDRESS}</listen><policy context="default">
<allow own="*"/><allow send_destination="*" eavesdrop="true"/><allow eavesdrop="true"/></policy>
<limit name="max_match_rules_per_connection">8</limit></busconfig>`,
    )
    const daemon = this.#start(['dbus-daemon', '--config-file', configuration, '--nofork', '--print-address'])
    this.listening = once(daemon.stdout, 'data')
  }

  /** Starts a program of the desktop and waits until it has taken its name on the bus. */
  async serve(
    name: string,
    command: string[],
    environment: NodeJS.ProcessEnv = {},
    input = '',
  ): Promise<void> {
    const program = this.#start(command, environment)
    program.stdin.end(input)
    program.stdout.resume()
    const ask = () =>
      this.send('org.freedesktop.DBus', '/', 'org.freedesktop.DBus.NameHasOwner', `string:${name}`)
    while (!(await ask()).includes('true')) {
      if (program.exitCode !== null) throw new Error(`${command[0]} has ended before it took ${name}.`)
    }
  }

  /** A real key store, unlocked. */
  startKeyring(): Promise<void> {
    const command = ['gnome-keyring-daemon', '--foreground', '--components=secrets', '--unlock']
    return this.serve('org.freedesktop.secrets', command, {}, 'test')
  }

  /** Nothing on this bus can ask for its password. */
  async lockKeyring(): Promise<void> {
    const collections = 'array:objpath:/org/freedesktop/secrets/collection/login'
    const method = 'org.freedesktop.Secret.Service.Lock'
    await this.send('org.freedesktop.secrets', '/org/freedesktop/secrets', method, collections)
  }

  /** Calls a method, in the words of dbus-send, and gives the printed reply. */
  async send(destination: string, ...words: string[]): Promise<string> {
    const all = ['--session', '--print-reply', `--dest=${destination}`, ...words]
    const env = { PATH: process.env.PATH, ...this.environment }
    return (await promisify(execFile)('dbus-send', all, { env })).stdout
  }

  async stop(): Promise<void> {
    for (const program of this.#programs.reverse()) {
      if (program.kill('SIGKILL')) await once(program, 'exit')
    }
    rmSync(this.folder, { recursive: true, force: true })
  }

  #start([program, ...words]: string[], environment: NodeJS.ProcessEnv = {}) {
    const own = { PATH: process.env.PATH, HOME: this.folder, XDG_RUNTIME_DIR: this.folder }
    const env = { ...own, ...this.environment, ...environment }
    const child = spawn(program!, words, { env, stdio: ['pipe', 'pipe', 'ignore'] })
    this.#programs.push(child)
    return child
  }
}
