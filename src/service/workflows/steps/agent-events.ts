import { StringDecoder } from 'node:string_decoder'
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

/** Takes an agent's output as it comes, in pieces that may end anywhere. */
export function readAgentEvents(provider: WorkflowAgentProvider) {
  const outcome: AgentOutcome = {}
  const decoder = new StringDecoder()
  let begun = ''
  const read = (line: string) => {
    const event = line.startsWith('{') ? parseJson(line) : undefined
    if (isPlainRecord(event)) READERS[provider](event, outcome)
  }
  return {
    outcome,
    add(output: Buffer) {
      const lines = (begun + decoder.write(output)).split('\n')
      begun = lines.pop()!
      for (const line of lines) read(line)
    },
    finish: () => read(begun),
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
