import { hasKnownPrompt, showsEmptyPrompt } from '../../domain/agents/empty-prompt'
import type { ProgramStatus } from '../../domain/agents/program-status'
import type { Conversations } from '../agent-history/conversations'
import type { Pane } from '../terminals/pane'
import type { TerminalViews } from '../terminals/terminal-views'
import type { Terminals } from '../terminals/terminals'
import type { Layout } from '../workspaces/layout'
import type { AgentRecord } from './agent-record'
import { AgentRun } from './agent-run'
import { isOpenInClaude } from './claude-process-files'
import { isOpenInCodex, isOpenInCodexDaemon } from './codex-session'
import type { Typist } from './prompt-watch'
import { SessionFinder, sessionNamedIn } from './session-finder'

/** A shell may take long to start. */
const EXPECTED_FOR_MS = 60_000

const SHIFT_ENTER = Buffer.from('\x1b\r')
const LINE_FEED = Buffer.from('\n')

type Identified = (pane: Pane, kind: string, sessionId: string) => void

/** Keeps each pane's `agent` true to the program that runs in it. */
export class Agents {
  private readonly runs = new Map<Pane, AgentRun>()
  private readonly expected = new WeakMap<Pane, { kind: string; sessionId: string; until: number }>()
  private readonly listeners: Identified[] = []
  private tellEnded: (agentId: string) => void = () => {}

  constructor(
    private readonly layout: Layout,
    terminals: Terminals,
    private readonly views: TerminalViews,
    private readonly home: string,
    private readonly conversations: Conversations,
  ) {
    terminals.onProgram({
      statusChanged: (pane, status) => this.hear(pane, status),
      commandFinished: pane => this.expected.delete(pane),
    })
  }

  /** The pane that runs a conversation, or is about to. Agents also know a conversation by its id in capitals. */
  paneRunning(kind: string, sessionId: string): Pane | undefined {
    const wanted = sessionId.toLowerCase()
    return this.layout.record.panes.find(pane => {
      const session = pane.agent && pane.agent.state !== 'EXITED' ? pane.agent : this.expectedIn(pane)
      return wanted !== '' && session?.kind === kind && session.sessionId.toLowerCase() === wanted
    })
  }

  /** Whether any program on this machine has the conversation open. Only Claude Code and Codex tell. */
  async isOpenAnywhere(kind: string, sessionId: string): Promise<boolean> {
    if (kind === 'claude') return isOpenInClaude(this.home, sessionId)
    return kind === 'codex' && isOpenInCodex(this.home, sessionId)
  }

  /** Whether Codex's background server has the conversation. Then only a Codex that joins the server can open it. */
  isOpenInCodexDaemon(sessionId: string): Promise<boolean> {
    return isOpenInCodexDaemon(this.home, sessionId)
  }

  /** To be called before the command that resumes a conversation is typed into the pane. */
  expect(pane: Pane, kind: string, sessionId: string): void {
    this.expected.set(pane, { kind, sessionId, until: performance.now() + EXPECTED_FOR_MS })
  }

  /** Whenever a pane's agent turns out to run another conversation than was known. */
  onIdentified(listener: Identified): void {
    this.listeners.push(listener)
  }

  onEnded(tellEnded: (agentId: string) => void): void {
    this.tellEnded = tellEnded
  }

  markSeen(pane: Pane): void {
    if (pane.agent?.state !== 'COMPLETED_UNREAD') return
    Object.assign(pane.agent, { state: 'IDLE', observedAt: Date.now() })
    this.layout.paneChanged()
  }

  /** Whether a pane's agent is still to show that it takes a prompt. */
  async isStarting(pane: Pane): Promise<boolean> {
    const { agent } = pane
    if (agent?.state !== 'UNKNOWN') return agent?.state === 'STARTING'
    if (agent.isSuspended || agent.workedAt > 0 || agent.hasDraft || !hasKnownPrompt(agent.kind)) return false
    return !showsEmptyPrompt(agent.kind, await this.views.picture(pane))
  }

  /** Whether something that the user has not sent may stand in the prompt of a pane's agent. */
  hasUsersDraft(pane: Pane): boolean {
    return this.runs.get(pane)?.hasUsersDraft === true
  }

  /** Whether a pane's agent is at work on what the user has typed or sent to it. */
  worksForUser(pane: Pane): boolean {
    return this.runs.get(pane)?.worksForUser === true
  }

  /** Takes note of what is typed into a pane, and answers what its program is to get. */
  typed(pane: Pane, input: Uint8Array, typist: Typist): Uint8Array {
    const run = this.runs.get(pane)
    if (!run || run.status.isSuspended) return input
    run.noteInput(input, typist)
    // Pi would send the prompt.
    return run.status.kind === 'pi' && SHIFT_ENTER.equals(input) ? LINE_FEED : input
  }

  close(): void {
    for (const run of this.runs.values()) run.close()
    this.runs.clear()
  }

  private hear(pane: Pane, status: ProgramStatus | undefined): void {
    const run = this.runs.get(pane)
    if (status && run?.status.runId === status.runId) {
      run.hear(status)
      return
    }
    run?.close()
    this.runs.delete(pane)
    if (status) this.follow(pane, status)
    else this.end(pane)
  }

  private follow(pane: Pane, status: ProgramStatus): void {
    const { runId: id, kind } = status
    const folder = status.folder || pane.folder
    const isKnown = pane.agent?.id === id
    const fresh = { id, kind, folder, sessionId: '', observedAt: Date.now() }
    const unheard = { signal: '', processStatus: '', workedAt: 0 }
    const untouched = { hasDraft: false, hasAnswerField: false, isSuspended: false }
    if (!isKnown) this.end(pane)
    const agent: AgentRecord = isKnown
      ? pane.agent!
      : { ...fresh, ...unheard, ...untouched, state: 'STARTING' }
    const expected = this.expectedIn(pane)
    this.expected.delete(pane)
    pane.agent = agent
    this.layout.paneChanged()

    const identify = (sessionId: string) => {
      if (sessionId === '' || sessionId === agent.sessionId) return
      agent.sessionId = sessionId
      this.layout.paneChanged()
      for (const listener of this.listeners) listener(pane, kind, sessionId)
    }
    if (!isKnown) identify(expected?.kind === kind ? expected.sessionId : sessionNamedIn(status))
    const isTaken = (sessionId: string) => (this.paneRunning(kind, sessionId) ?? pane) !== pane
    const finder = new SessionFinder(agent, status.processId, this.home, async () => {
      const all = await this.conversations.inFolder(kind, agent.folder)
      return all.filter(({ sessionId }) => !isTaken(sessionId))
    })
    const readScreen = () => this.views.picture(pane)
    const changed = () => this.layout.paneChanged()
    this.runs.set(pane, new AgentRun(agent, status, finder, readScreen, identify, changed))
  }

  private end(pane: Pane): void {
    if (pane.terminal.phase !== 'running') this.expected.delete(pane)
    if (!pane.agent || pane.agent.state === 'EXITED') return
    Object.assign(pane.agent, { state: 'EXITED', hasDraft: false, observedAt: Date.now() })
    this.tellEnded(pane.agent.id)
    this.layout.paneChanged()
  }

  private expectedIn(pane: Pane): { kind: string; sessionId: string } | undefined {
    const expected = this.expected.get(pane)
    return expected && expected.until > performance.now() ? expected : undefined
  }
}
