import { basename } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { isAgentPresent } from '../../domain/agents/agent-state'
import { EMPTY_PROMPT, isPromptEmpty, type PromptDraft, promptAfter } from '../../domain/agents/prompt-draft'
import type { ServiceSettings } from '../../domain/machines/service-settings'
import type { FinishedCommand } from '../keeper-link'
import { invalidArgument } from '../requests/failure'
import type { StateFile } from '../state/state-file'
import type { Pane } from '../terminals/pane'
import type { Terminals } from '../terminals/terminals'
import { typedKeys } from '../terminals/typed-keys'

/** Other shells do not tell when a command has ended. */
const TELLING_SHELLS = ['bash', 'zsh']
const LOOK_EVERY_MS = 250
/** A shell that has had the keys for so long is no longer between two programs. */
const QUIET_LOOKS = 4
/** One that tells may work on its own. It says nothing of a line that it has refused, or that was empty. */
const TELLING_QUIET_LOOKS = 12

/** In shells, Control+P and Control+N do what the arrows do, and Control+Y fetches what was cut. */
const ARROWS: Record<string, string> = { '\x10': '\x1b[A', '\x0e': '\x1b[B', '\x19': '\x1b[A' }

const NOTHING_RUNS = 'No command runs there.'

/** Follows the commands that were typed for callers of the tool, so that they can wait for the end of one. */
export class TypedCommands {
  /** What has become of the command that was typed last. A shell that tells of its start also tells of its end. */
  private readonly last = new WeakMap<Pane, 'typed' | 'started' | FinishedCommand>()
  /** What the user has begun to type at a prompt. */
  private readonly begun = new WeakMap<Pane, PromptDraft | 'running'>()
  /** Panes in which nothing runs that the user has started or typed into. */
  private readonly withoutUser = new WeakSet<Pane>()

  constructor(
    private readonly terminals: Terminals,
    private readonly settings: StateFile<ServiceSettings>,
  ) {
    terminals.onCommand((pane, finished) => {
      if (this.last.has(pane)) this.last.set(pane, finished ?? 'started')
      this.begun.set(pane, finished ? EMPTY_PROMPT : 'running')
    })
  }

  private get tells(): boolean {
    return TELLING_SHELLS.includes(basename(this.settings.value.shellPath))
  }

  opened(pane: Pane): void {
    this.withoutUser.add(pane)
  }

  typedByUser(pane: Pane, input: Uint8Array): void {
    const typed = typedKeys(input)
    // An agent keeps what it was told, and its prompt tells what it was not.
    const isForAgent = pane.agent && isAgentPresent(pane.agent.state) && !pane.agent.isSuspended
    if (typed !== '' && !isForAgent) this.withoutUser.delete(pane)
    const line = this.begun.get(pane) ?? EMPTY_PROMPT
    if (line === 'running') return
    const keys = typed.replace(/[\x0e\x10\x19]/g, key => ARROWS[key]!)
    this.begun.set(pane, promptAfter(line, keys))
  }

  /** Whether Enter would run what the user has only begun. */
  hasBegunLine(pane: Pane): boolean {
    const line = this.begun.get(pane) ?? EMPTY_PROMPT
    return this.tells && line !== 'running' && !isPromptEmpty(line)
  }

  /** Whether the user may be at work in what would end with the pane. In doubt, such as after a restart, they are. */
  async mayRunForUser(pane: Pane): Promise<boolean> {
    return !this.withoutUser.has(pane) && this.terminals.holdsProgram(pane)
  }

  async typed(pane: Pane): Promise<void> {
    if (!(await this.mayRunForUser(pane))) this.withoutUser.add(pane)
    this.last.set(pane, 'typed')
  }

  /** Answers a sentence. A command may have ended before anybody asks. */
  async end(pane: Pane, seconds: number): Promise<string> {
    if (!this.last.has(pane)) {
      if (!(await this.terminals.runsProgram(pane))) return NOTHING_RUNS
      this.last.set(pane, 'typed')
    }
    const until = performance.now() + seconds * 1000
    for (let quietLooks = 0; performance.now() < until; await sleep(LOOK_EVERY_MS)) {
      const last = this.last.get(pane)
      if (typeof last === 'object') return endOf(last)
      if (pane.terminal.phase !== 'running') return 'The terminal has ended.'
      const isRunning = last === 'started' || (await this.terminals.runsProgram(pane))
      quietLooks = isRunning ? 0 : quietLooks + 1
      if (this.tells && quietLooks === TELLING_QUIET_LOOKS) return NOTHING_RUNS
      if (!this.tells && quietLooks === QUIET_LOOKS) return 'Ended.'
    }
    throw invalidArgument(`No command has ended there within ${seconds} s.`)
  }
}

function endOf({ command, durationMs, exitCode }: FinishedCommand): string {
  const status = exitCode ? ` with status ${exitCode}` : ''
  return `Ended${status} after ${durationMs / 1000} s: ${command}`
}
