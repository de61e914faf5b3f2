import { setTimeout as sleep } from 'node:timers/promises'
import { isAgentPresent } from '../../domain/agents/agent-state'
import {
  EMPTY_PROMPT,
  isPromptEmpty,
  lastLineOf,
  linesAfter,
  mayStandInShell,
  promptAfter,
} from '../../domain/agents/prompt-draft'
import { mayShowShell } from '../../domain/terminals/app-kind'
import type { FinishedCommand } from '../keeper-link'
import { invalidArgument } from '../requests/failure'
import type { Pane } from '../terminals/pane'
import type { TerminalViews } from '../terminals/terminal-views'
import type { Terminals } from '../terminals/terminals'
import { typedKeys } from '../terminals/typed-keys'
import { readUserTyping, type UserTyping } from './user-typing'

const LOOK_EVERY_MS = 250
/** A shell that has had the keys for so long is no longer between two programs. */
const QUIET_LOOKS = 4
/** One that tells may be at work itself before it tells of the next command. */
const TELLING_QUIET_LOOKS = 12

/** By then a shell has drawn its prompt, and behind it what was typed ahead. */
const PROMPTED_AFTER_MS = 1000

/** A user who has typed nothing for so long has left a program to others. */
const AT_WORK_FOR_MS = 10_000

/**
 * In one shell or another, these fetch a text as the arrow up does: Control+P, R, V and Y, Option+. _ < P and S, Page Up,
 * and that arrow together with Option, Control or Shift.
 */
const FETCHING_KEYS = /[\x10\x12\x16\x19]|\x1b(?:[._<ps]|\[5~|\[1;\dA)/g

/** It takes the session keeper a second to see which program has started. */
const PROGRAM_KNOWN_AFTER_MS = 2000

/** Whoever waits looks at them this many commands later at the latest. */
const MOST_ENDS = 100

const NOTHING_RUNS = 'No command runs there.'
const ENDED_UNTOLD = 'The command seems to have ended. Its shell does not tell so, nor whether it has failed.'

/** What the shell of a pane has told, since this service runs. */
interface ToldCommands {
  /** How many lines it has taken, also those that it has refused. */
  count: number
  /** By their numbers. Only the last ones are kept. */
  ends: Map<number, FinishedCommand | 'refused'>
  /** Some shells tell only of their prompts. */
  tellsStarts: boolean
}

/** Follows the commands that were typed for callers of the tool, so that they can wait for the end of one. */
export class TypedCommands {
  private readonly told = new WeakMap<Pane, ToldCommands>()
  /** Which of the commands was typed last. It may have to wait for others. */
  private readonly last = new WeakMap<Pane, number>()
  private readonly typing = new WeakMap<Pane['terminal'], UserTyping>()
  private readonly userTypedAt = new WeakMap<Pane, number>()
  private readonly promptedAt = new WeakMap<Pane, number>()
  /** When the command began that has not ended since, as far as shells tell. */
  private readonly startedAt = new WeakMap<Pane, number>()

  constructor(
    private readonly terminals: Terminals,
    private readonly views: TerminalViews,
  ) {
    terminals.onCommand((pane, told) => {
      const { begun, reader, isTelling } = this.typingIn(pane)
      const isAhead = reader === 'running' || this.isAwaited(pane)
      // The line runs now, or was refused. Of several, or of those typed ahead, some may still come.
      const isTaken = typeof told === 'string' && begun.earlierLines === 1 && !isAhead
      this.note(pane, {
        begun: isTaken ? lastLineOf(begun) : begun,
        reader: told === 'started' ? 'running' : 'ended',
        isTelling: isTelling || told === 'prompted',
      })
      // The first prompt comes before any line, and each later one also after an end.
      if (told !== 'prompted' || (isTelling && reader !== 'running')) this.count(pane, told)
      if (told === 'started') {
        this.startedAt.set(pane, performance.now())
      } else {
        this.startedAt.delete(pane)
        this.promptedAt.set(pane, performance.now())
        // Seen before the user types on. In doubt it stays theirs.
        this.hasBegunLine(pane).catch(() => {})
      }
    })
  }

  opened(pane: Pane): void {
    this.note(pane, { isWithoutUser: true })
  }

  typedByUser(pane: Pane, input: Uint8Array): void {
    const typed = typedKeys(input)
    if (typed === '') return
    this.userTypedAt.set(pane, performance.now())
    const { begun, reader, isTelling, isWithoutUser } = this.typingIn(pane)
    const keys = typed
      // A search leaves the cursor within what it has found.
      .replaceAll('\x12', '\x12\x02')
      .replace(FETCHING_KEYS, '\x1b[A')
      .replaceAll('\x0e', '\x1b[B')
      .replaceAll('\n', '\r')
      // Control+Z suspends a program, which leaves as little unread as Control+C. In fish it undoes.
      .replaceAll('\x1a', reader === 'running' ? '\x03' : '\x1f')
    const after = isTelling ? linesAfter : promptAfter
    const isAtNewPrompt = reader === 'ended'
    this.note(pane, {
      begun: after(isAtNewPrompt ? lastLineOf(begun) : begun, keys),
      reader: isAtNewPrompt ? undefined : reader,
      isWithoutUser: isWithoutUser && isForAgent(pane),
    })
  }

  /** Whether Enter would run what the user has only begun, now or once a command has ended. In doubt it would. */
  async hasBegunLine(pane: Pane): Promise<boolean> {
    const typing = this.typingIn(pane)
    const line = typing.begun
    if (isForAgent(pane)) return false
    if (await this.holdsOtherLines(pane)) return true
    if (isPromptEmpty(line)) return false
    // Earlier versions of bash do not tell of a start.
    const hasStarted = line.earlierLines > 0 && (await this.terminals.runsProgram(pane))
    const reader = typing.reader ?? (hasStarted ? 'running' : undefined)
    if (reader === undefined) return true
    const promptedAt = this.promptedAt.get(pane) ?? 0
    if (reader === 'ended') await sleep(Math.max(0, promptedAt + PROMPTED_AFTER_MS - performance.now()))
    const shown = await this.views.picture(pane)
    // Somebody has typed on, or a command has ended.
    if (this.typingIn(pane) !== typing) return this.hasBegunLine(pane)
    // A program that takes the whole screen reads every key, unless it turns out to be one such as tmux.
    const mayLeaveKeys = shown.screen === 'TERMINAL_SCREEN_PRIMARY' || this.hasNewProgram(pane)
    const isUnread =
      reader === 'running' ? mayLeaveKeys && !isPromptEmpty(lastLineOf(line)) : mayStandInShell(line, shown)
    if (!isUnread) this.note(pane, { begun: EMPTY_PROMPT })
    return isUnread
  }

  /** One such as tmux has many prompts, which outlive it, and keys tell only of the one that it shows. */
  private async holdsOtherLines(pane: Pane): Promise<boolean> {
    if (!mayShowShell(pane.appKind) || this.typingIn(pane).isWithoutUser) return false
    return this.isScreenTaken(pane)
  }

  private async isScreenTaken(pane: Pane): Promise<boolean> {
    return (await this.views.picture(pane)).screen !== 'TERMINAL_SCREEN_PRIMARY'
  }

  /** Whether the user is just at work in a program, which would take what is typed for theirs. */
  async isUserAtWork(pane: Pane): Promise<boolean> {
    const typedAt = this.userTypedAt.get(pane) ?? Number.NEGATIVE_INFINITY
    if (performance.now() > typedAt + AT_WORK_FOR_MS || isForAgent(pane)) return false
    return this.runsCommand(pane)
  }

  /** Control+C drops what was typed ahead, too. A program that takes it for a key has read all before it. */
  interrupted(pane: Pane): void {
    if (this.typingIn(pane).reader === 'running') this.note(pane, { begun: EMPTY_PROMPT })
  }

  /** Whether a program may have started there that is still to turn out to be an agent, or such as tmux. */
  hasNewProgram(pane: Pane): boolean {
    const startedAt = this.startedAt.get(pane)
    if (startedAt === undefined || isForAgent(pane)) return false
    return performance.now() < startedAt + PROGRAM_KNOWN_AFTER_MS
  }

  /** Whether the user may be at work in what would end with the pane. In doubt they are. */
  async mayRunForUser(pane: Pane): Promise<boolean> {
    return !this.typingIn(pane).isWithoutUser && this.terminals.holdsProgram(pane)
  }

  async typed(pane: Pane): Promise<void> {
    if (!(await this.mayRunForUser(pane))) this.note(pane, { isWithoutUser: true })
    const { count } = this.toldOf(pane)
    const isAhead = this.startedAt.has(pane)
    this.last.set(pane, (isAhead ? Math.max(this.last.get(pane) ?? 0, count) : count) + 1)
    if (!(await this.runsCommand(pane))) {
      this.startedAt.set(pane, performance.now())
      // The user has nothing to do with what starts now.
      this.userTypedAt.delete(pane)
    }
  }

  /** Answers a sentence. A command may have ended before anybody asks. */
  async end(pane: Pane, seconds: number): Promise<string> {
    const told = this.toldOf(pane)
    if (!this.last.has(pane) && !(await this.runsCommand(pane))) return NOTHING_RUNS
    const wanted = Math.max(this.last.get(pane) ?? 0, told.count)
    const until = performance.now() + seconds * 1000
    for (let quietLooks = 0; performance.now() < until; await sleep(LOOK_EVERY_MS)) {
      const end = told.ends.get(wanted)
      if (end) return endOf(end, told)
      if (pane.terminal.phase !== 'running') return 'The terminal has ended.'
      const isTold = wanted === told.count && this.typingIn(pane).reader === 'running'
      const isRunning = isTold || (await this.terminals.runsProgram(pane))
      quietLooks = isRunning ? 0 : quietLooks + 1
      if (quietLooks < (this.typingIn(pane).isTelling ? TELLING_QUIET_LOOKS : QUIET_LOOKS)) continue
      // One such as tmux may have taken the shell's place, and shows nobody what runs in it.
      if (await this.isScreenTaken(pane)) continue
      // The program before may have read the line.
      const latest = told.ends.get(told.count)
      return latest ? endOf(latest, told) : ENDED_UNTOLD
    }
    throw invalidArgument(`No command has ended there within ${seconds} s.`)
  }

  private toldOf(pane: Pane): ToldCommands {
    const told = this.told.get(pane) ?? { count: 0, ends: new Map(), tellsStarts: false }
    this.told.set(pane, told)
    return told
  }

  private count(pane: Pane, news: 'started' | 'prompted' | FinishedCommand): void {
    const told = this.toldOf(pane)
    if (typeof news === 'string') told.count += 1
    if (news === 'started') told.tellsStarts = true
    else told.ends.set(told.count, news === 'prompted' ? 'refused' : news)
    told.ends.delete(told.count - MOST_ENDS)
  }

  /** Whether a line has been typed there that the shell has not taken yet. */
  private isAwaited(pane: Pane): boolean {
    return (this.last.get(pane) ?? 0) > this.toldOf(pane).count
  }

  /** A shell runs some commands itself, without another program. */
  private async runsCommand(pane: Pane): Promise<boolean> {
    return this.typingIn(pane).reader === 'running' || this.terminals.runsProgram(pane)
  }

  private typingIn(pane: Pane): UserTyping {
    const typing = this.typing.get(pane.terminal) ?? readUserTyping(this.terminals.noteOf(pane))
    this.typing.set(pane.terminal, typing)
    return typing
  }

  private note(pane: Pane, news: Partial<UserTyping>): void {
    const typing = { ...this.typingIn(pane), ...news }
    this.typing.set(pane.terminal, typing)
    this.terminals.keepNote(pane, JSON.stringify(typing))
  }
}

/** An agent keeps what it was told, and its prompt tells what it was not. */
function isForAgent({ agent }: Pane): boolean {
  return agent !== undefined && isAgentPresent(agent.state) && !agent.isSuspended
}

function endOf(end: FinishedCommand | 'refused', { tellsStarts }: ToldCommands): string {
  if (end === 'refused') return tellsStarts ? NOTHING_RUNS : ENDED_UNTOLD
  const { command, durationMs, exitCode } = end
  const status = exitCode ? ` with status ${exitCode}` : ''
  return `Ended${status} after ${durationMs / 1000} s${command && `: ${command}`}`
}
