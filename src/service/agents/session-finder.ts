import type { FSWatcher } from 'node:fs'
import { isAgentSessionId } from '../../domain/agents/launch-agents'
import type { ProgramStatus } from '../../domain/agents/program-status'
import type { Conversation } from '../agent-history/conversation'
import type { AgentRecord } from './agent-record'
import { readClaudeProcessFile, watchClaudeProcessFile } from './claude-process-files'
import { findCodexSession } from './codex-session'

/** How long before or after the first sign of work its prompt is written down. */
const WRITTEN_WITHIN_MS = 1000
const RESUMING = /^(resume|--resume|--session|--conversation)$/

/** The conversation that an agent was started to go on with. */
export function sessionNamedIn({ kind, words }: ProgramStatus): string {
  if (words.some(word => word.startsWith('--fork'))) return ''
  return words.find((word, at) => RESUMING.test(words[at - 1] ?? '') && isAgentSessionId(kind, word)) ?? ''
}

/** Finds out which conversation a running agent has. None of them tells its terminal. */
export class SessionFinder {
  /** The change of state after which the transcripts were last looked at. */
  private lookedAfter = 0

  /** `candidates` are the conversations in the agent's folder that no other pane runs. */
  constructor(
    private readonly agent: Readonly<AgentRecord>,
    private readonly processId: number,
    private readonly home: string,
    private readonly candidates: () => Promise<readonly Conversation[]>,
  ) {}

  async find(): Promise<{ sessionId?: string; processStatus?: string }> {
    const { agent, processId } = this
    if (agent.kind === 'claude') return readClaudeProcessFile(this.home, processId)
    // With its background server, Codex holds no lock itself.
    const locked = agent.kind === 'codex' ? await findCodexSession(processId, agent) : undefined
    return { sessionId: locked ?? (await this.findTranscript()) }
  }

  /** Tells when to look again, where an agent's files say more than it tells its terminal. */
  watch(changed: () => void): FSWatcher | undefined {
    const { agent, home, processId } = this
    return agent.kind === 'claude' ? watchClaudeProcessFile(home, processId, changed) : undefined
  }

  /** The one conversation that was written to while the agent worked. With several, nobody can tell. */
  private async findTranscript(): Promise<string | undefined> {
    const { kind, workedAt, observedAt, state } = this.agent
    if (workedAt === 0 || observedAt === this.lookedAfter) return undefined
    // Pi begins its file with the first answer, the others soon after the prompt.
    if (state === 'WORKING' && (kind === 'pi' || Date.now() < workedAt + WRITTEN_WITHIN_MS)) return undefined
    this.lookedAfter = observedAt
    const since = workedAt - WRITTEN_WITHIN_MS
    const written = (await this.candidates()).filter(({ lastActiveAtMs }) => lastActiveAtMs >= since)
    return written.length === 1 ? written[0]!.sessionId : undefined
  }
}
