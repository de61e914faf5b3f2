import { parseJson } from '../../../domain/parse-json'
import { fieldsOf, isPlainRecord } from '../../../domain/plain-record'
import type { WorkflowAgentProvider } from '../../../domain/workflows/workflow-records'

/** What an agent's event lines have told so far. */
export interface AgentOutcome {
  sessionId?: string
  answer?: string
  /** Why the agent itself says that it has failed. */
  failure?: string
}

/**
 * Longer ones carry files that the agent has read, and parsing them would hold up the terminals. An answer, of which
 * the first MiB counts, has room in it.
 */
const LONGEST_LINE_BYTES = 2 * 1024 * 1024

/** Takes an agent's output as it comes, in pieces that may end anywhere. */
export function readAgentEvents(provider: WorkflowAgentProvider) {
  const outcome: AgentOutcome = {}
  let begun: Buffer[] = []
  let begunBytes = 0
  const goOn = (piece: Buffer) => {
    begunBytes += piece.length
    if (begunBytes > LONGEST_LINE_BYTES) begun = []
    else begun.push(piece)
  }
  const endLine = () => {
    const line = begunBytes > LONGEST_LINE_BYTES ? '' : Buffer.concat(begun).toString()
    begun = []
    begunBytes = 0
    const event = line.startsWith('{') ? parseJson(line) : undefined
    if (isPlainRecord(event)) READERS[provider](event, outcome)
  }
  return {
    outcome,
    add(output: Buffer) {
      let start = 0
      for (let end = output.indexOf('\n'); end >= 0; end = output.indexOf('\n', start)) {
        goOn(output.subarray(start, end))
        endLine()
        start = end + 1
      }
      goOn(output.subarray(start))
    },
    finish: endLine,
  }
}

const READERS: Record<
  WorkflowAgentProvider,
  (event: Record<string, unknown>, outcome: AgentOutcome) => void
> = {
  claude({ type, session_id, result, is_error, subtype }, outcome) {
    if (typeof session_id === 'string') outcome.sessionId = session_id
    if (type !== 'result') return
    if (is_error === true) outcome.failure = textOf(result) || textOf(subtype) || 'Claude Code failed.'
    else outcome.answer = textOf(result)
  },
  codex({ type, thread_id, item, error }, outcome) {
    if (type === 'thread.started') outcome.sessionId = textOf(thread_id)
    const { type: kind, text } = fieldsOf(item)
    if (type === 'item.completed' && kind === 'agent_message') outcome.answer = textOf(text)
    if (type === 'turn.failed')
      outcome.failure = textOf(isPlainRecord(error) ? error.message : error) || 'Codex failed.'
  },
  agy({ event, result }, outcome) {
    if (event !== 'result' || !isPlainRecord(result)) return
    if (result.status === 'SUCCESS') outcome.answer = textOf(result.response)
    else outcome.failure = textOf(result.error).trim() || 'Antigravity failed.'
  },
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : ''
}
