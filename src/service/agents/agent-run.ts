import type { FSWatcher } from 'node:fs'
import type { AgentState } from '../../domain/agents/agent'
import {
  type AgentSignal,
  agentStateAfter,
  hasBackgroundCommand,
  isAtWork,
  readAgentSignal,
  type Turn,
} from '../../domain/agents/agent-signal'
import { isAgentAtPrompt } from '../../domain/agents/agent-state'
import type { ProgramStatus } from '../../domain/agents/program-status'
import { PASTE_START } from '../../domain/agents/prompt-draft'
import type { TerminalGrid } from '../../domain/terminals/grid'
import { typedKeys } from '../terminals/typed-keys'
import type { AgentRecord } from './agent-record'
import { PromptWatch, type Typist } from './prompt-watch'
import type { SessionFinder } from './session-finder'

const STARTING_FOR_MS = 15_000
/** Agents seem to rest for a moment before they ask their first question, or take up the prompt they were given. */
const FIRST_REST_MS = 1000
/** Titles and screens flicker between two steps of one piece of work. */
const REST_MS = 300
/** An agent writes its files a little after it has spoken, or was spoken to. The pauses between the looks at them. */
const LOOK_PAUSES_MS = [100, 400, 1500]

const STOPPING_KEY = /[\x03\x1b]$/

/** Follows one agent from its start to its end, and writes what it learns into its record. */
export class AgentRun {
  private turn: Turn
  private readonly prompt: PromptWatch
  /** Whose order it has got, the user's for as long as it is at work on one of theirs. */
  private orderedBy: Typist = 'agent'
  private heard: string | undefined
  private readonly startTimer: NodeJS.Timeout
  private restTimer: NodeJS.Timeout | undefined
  private lookTimer: NodeJS.Timeout | undefined
  private fileWatch: FSWatcher | undefined
  private lookPauses: number[] = []
  private isLooking = false
  private isClosed = false

  constructor(
    private readonly agent: AgentRecord,
    public status: ProgramStatus,
    private readonly finder: SessionFinder,
    readScreen: () => Promise<TerminalGrid>,
    private readonly identified: (sessionId: string) => void,
    private readonly changed: () => void,
  ) {
    const isBusy = agent.state === 'WORKING' || agent.state === 'NEEDS_ACTION'
    this.turn = isBusy && agent.workedAt > 0 ? 'open' : 'none'
    this.prompt = new PromptWatch(agent, readScreen, () => this.turn === 'interrupted', changed)
    this.startTimer = setTimeout(() => {
      if (agent.state === 'STARTING') this.setState('UNKNOWN')
    }, STARTING_FOR_MS)
    this.hear(status)
  }

  hear(status: ProgramStatus): void {
    this.status = status
    if (status.isSuspended !== this.agent.isSuspended) {
      this.agent.isSuspended = status.isSuspended
      this.changed()
    }
    this.decide()
    this.lookSoon()
  }

  get hasUsersDraft(): boolean {
    return this.agent.hasDraft && this.prompt.typist === 'user'
  }

  /** In doubt, as with an agent that does not tell what it does, it does. */
  get worksForUser(): boolean {
    const { state, processStatus } = this.agent
    return this.orderedBy === 'user' && (!isAgentAtPrompt(state) || hasBackgroundCommand(processStatus))
  }

  noteInput(input: Uint8Array, typist: Typist): void {
    const keys = typedKeys(input)
    if (keys === '') return
    this.prompt.noteKeys(keys, typist)
    const isEnter = keys.endsWith('\r')
    // Keys alone answer a question that has come up in an order of somebody else.
    const isOrder = this.agent.state === 'NEEDS_ACTION' ? keys.includes(PASTE_START) : isEnter
    const isOccupied = isAtWork(this.turn) || hasBackgroundCommand(this.agent.processStatus)
    if (isOrder && (typist === 'user' || !isOccupied)) this.orderedBy = typist
    if (isAtWork(this.turn)) this.turn = STOPPING_KEY.test(keys) ? 'interrupted' : 'open'
    else this.turn = isEnter ? 'prompted' : 'none'
    // A command such as /clear changes the conversation without a word to the terminal.
    if (isEnter) this.lookSoon()
  }

  close(): void {
    this.isClosed = true
    this.prompt.close()
    this.fileWatch?.close()
    for (const timer of [this.startTimer, this.restTimer, this.lookTimer]) clearTimeout(timer)
  }

  private decide(): void {
    const signal = readAgentSignal(this.status, this.agent.processStatus, this.turn)
    const heard = `${signal} ${this.status.reportCount}`
    if (heard === this.heard) return
    this.heard = heard
    clearTimeout(this.restTimer)
    if (!signal || heard === this.agent.signal) return
    const patience = this.patienceWith(signal)
    if (patience > 0) this.restTimer = setTimeout(() => this.take(signal, heard), patience)
    else this.take(signal, heard)
  }

  private patienceWith(signal: AgentSignal): number {
    const isOnlySeen = signal === 'resting' || signal === 'restingAtError'
    if (this.agent.workedAt === 0 && (isOnlySeen || signal === 'idle')) return FIRST_REST_MS
    return isOnlySeen ? REST_MS : 0
  }

  private take(signal: AgentSignal, heard: string): void {
    const { agent, turn } = this
    agent.signal = heard
    if (signal === 'working' && !isAtWork(turn)) {
      this.turn = 'open'
      agent.workedAt = Date.now()
    } else if (signal !== 'working' && signal !== 'blocked' && signal !== 'suspended') {
      this.turn = 'none'
    }
    // Claude Code says "done" once more when its user ends the last command in the background.
    const isRepeated = signal === 'done' && turn === 'none' && hasBackgroundCommand(agent.processStatus)
    this.setState(agentStateAfter(agent.state, isRepeated ? 'resting' : signal, turn))
    this.lookSoon()
  }

  private setState(state: AgentState): void {
    if (state !== this.agent.state) {
      Object.assign(this.agent, { state, observedAt: Date.now(), hasAnswerField: false })
      this.prompt.lookSoon()
    }
    this.changed()
  }

  private lookSoon(): void {
    const isDue = this.lookPauses.length === LOOK_PAUSES_MS.length
    this.lookPauses = [...LOOK_PAUSES_MS]
    if (!isDue && !this.isLooking) this.lookAfterPause()
  }

  private lookAfterPause(): void {
    clearTimeout(this.lookTimer)
    if (this.lookPauses.length === 0 || this.isClosed) return
    this.lookTimer = setTimeout(async () => {
      this.lookPauses.shift()
      this.isLooking = true
      await this.look().catch(error =>
        console.error(`Cannot find the conversation of ${this.agent.kind}:`, error),
      )
      this.isLooking = false
      this.lookAfterPause()
    }, this.lookPauses[0])
  }

  private async look(): Promise<void> {
    const { agent } = this
    const { sessionId = '', processStatus = agent.processStatus } = await this.finder.find()
    if (this.isClosed) return
    this.fileWatch ??= this.finder.watch(() => this.lookSoon())
    this.identified(sessionId)
    // Claude Code also waits in a menu that its user has opened. Only its reports tell that from a question.
    if (processStatus !== 'waiting' || this.status.reportCount === 0) agent.processStatus = processStatus
    this.decide()
  }
}
