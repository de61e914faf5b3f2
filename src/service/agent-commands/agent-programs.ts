import { execFile } from 'node:child_process'
import { basename, join } from 'node:path'
import { stripVTControlCharacters } from 'node:util'
import { readCommand } from '../../domain/agents/command-words'
import { DEFAULT_LAUNCH_COMMANDS, type LaunchAgent } from '../../domain/agents/launch-agents'
import type { ServiceSettings } from '../../domain/machines/service-settings'
import { shareReads } from '../../domain/share-reads'
import { isProgram } from '../../infrastructure/find-program'
import { commandNotFound, Failure, timedOut } from '../requests/failure'
import { findShell } from '../settings/service-settings'
import type { StateFile } from '../state/state-file'
import { askLoginShell, type Login } from './ask-login-shell'

const LONGEST_RUN_MS = 20_000
const LONGEST_REASON = 2000
const LARGEST_OUTPUT_BYTES = 64 * 1024 * 1024

/** Finds the agents' programs as the user's terminals do, and asks them things. */
export class AgentPrograms {
  private login: Login | undefined
  private readonly askAgain = shareReads(() => this.ask())

  constructor(
    private readonly settings: StateFile<ServiceSettings>,
    private readonly home: string,
  ) {}

  /** Throws unless a new terminal would know the command. */
  async validate(command: string): Promise<void> {
    const { program, isKnown } = await locate(command, await this.askAgain())
    if (!isKnown) throw commandNotFound(program || command)
  }

  /** The same for what is about to be typed, which need not wait for a profile that has told it already. */
  async require(command: string): Promise<void> {
    if (!this.login || !(await locate(command, this.login)).isKnown) await this.validate(command)
  }

  /** The programs that a new terminal would know, as far as its profile has told. */
  async installed(programs: readonly string[]): Promise<string[]> {
    const login = this.login ?? (await this.askAgain())
    const found = await Promise.all(programs.map(program => locate(program, login)))
    return found.filter(({ isKnown }) => isKnown).map(({ program }) => program)
  }

  /** What the agent's own program prints for these words, and for this on its standard input. */
  async run(agent: LaunchAgent, command: string, words: readonly string[], input = ''): Promise<string> {
    const { path, environment } = await this.find(agent, command)
    const options = {
      cwd: this.home,
      env: environment,
      timeout: LONGEST_RUN_MS,
      killSignal: 'SIGKILL',
      maxBuffer: LARGEST_OUTPUT_BYTES,
    } as const
    return new Promise((resolve, reject) => {
      const program = execFile(path, words, options, (error, output, complaint) => {
        if (!error) return resolve(output)
        const lastWords = (complaint || output).slice(-LONGEST_REASON)
        const reason = stripVTControlCharacters(lastWords).trim() || error.message
        reject(error.killed ? timedOut() : new Failure('AGENT_REFUSED', reason))
      })
      // It may end without reading anything.
      program.stdin?.on('error', () => {}).end(input)
    })
  }

  /**
   * Throws when the agent is not installed. `command` tells where its program is, unless it starts something else: nobody
   * knows what a wrapper would make of the agent's words.
   */
  async find(
    agent: LaunchAgent,
    command: string,
  ): Promise<{ path: string; environment: Login['environment']; variables: Record<string, string> }> {
    const name = DEFAULT_LAUNCH_COMMANDS[agent]
    const look = (login: Login) =>
      locate(basename(readCommand(command, login.environment).program) === name ? command : name, login)
    const known = this.login && (await look(this.login))
    let found = known?.path ? known : await look(await this.askAgain())
    if (!found.path && found.isKnown) {
      found = await look(await this.ask(`${found.program} --version; `))
    }
    const { program, path, environment, variables } = found
    if (!path) throw commandNotFound(program)
    return { path, environment, variables }
  }

  private async ask(first?: string): Promise<Login> {
    this.login = await askLoginShell(await findShell(this.settings.value), this.home, { first })
    return this.login
  }
}

async function locate(command: string, login: Login) {
  const { program, variables } = readCommand(command, login.environment)
  const environment = { ...login.environment, ...variables }
  const places = program.includes('/')
    ? [program]
    : (environment.PATH ?? '').split(':').map(folder => join(folder, program))
  const found = await Promise.all(places.map(isProgram))
  const path = places[found.indexOf(true)]
  return {
    program,
    environment,
    variables,
    path,
    isKnown: path !== undefined || login.words.includes(program),
  }
}
