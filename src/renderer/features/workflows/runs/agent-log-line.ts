/*
 * Turns one line of an agent's log into a step for display, or into undefined when it has nothing
 * to show. A line that holds no plain record is kept as text, and a record is sorted by its
 * `type`. A record whose `type` is not known here goes to `antigravityStep`, which looks at
 * `event` instead. Texts pass through `textOf`, so a field that is not a string counts as empty.
 */
import { parseJson } from '../../../../domain/parse-json'
import { fieldsOf, isPlainRecord } from '../../../../domain/plain-record'
import { t } from '../../../../locales/i18n'

export interface AgentLogStep {
  /** "text" is a line of the log as it stands. */
  kind: 'text' | 'message' | 'tool' | 'error' | 'result'
  text: string
}

/** Tells what an event of an agent means to people, if it means anything. */
export function summarizeAgentLogLine(line: string): AgentLogStep | undefined {
  if (!line.trim()) return undefined
  // Only a line that opens with a brace is parsed, so a bare number or a quoted string stays text.
  // Text keeps its indentation, because the line itself is returned and not its trimmed form.
  const event = line.trimStart().startsWith('{') ? parseJson(line) : undefined
  if (!isPlainRecord(event)) return { kind: 'text', text: line }

  switch (event.type) {
    case 'assistant':
    case 'user':
      return claudeStep(event)
    case 'result':
      // Only a literal true means failure. A result without `is_error` is a success, even when its
      // text is empty.
      if (event.is_error !== true) return { kind: 'result', text: textOf(event.result) }
      return failure(textOf(event.result) || textOf(event.subtype))
    case 'item.completed':
    case 'item.started':
      return codexStep(event.type === 'item.completed', fieldsOf(event.item))
    case 'turn.failed':
    case 'error':
      return failure(textOf(fieldsOf(event.error).message) || textOf(event.message))
  }
  return antigravityStep(event)
}

function claudeStep(event: Record<string, unknown>): AgentLogStep | undefined {
  const { content } = fieldsOf(event.message)
  // Content that is no array gives no steps. Of the tool results only the failed ones are told.
  const steps = (Array.isArray(content) ? content : []).flatMap((entry): AgentLogStep[] => {
    const part = fieldsOf(entry)
    const text = textOf(part.text).trim()
    if (part.type === 'text' && text) return [{ kind: 'message', text }]
    if (part.type === 'tool_use') {
      return [{ kind: 'tool', text: `${textOf(part.name)} ${compactJson(part.input)}`.trim() }]
    }
    if (part.type !== 'tool_result' || part.is_error !== true) return []
    const detail = toolResultText(part.content)
    return [{ kind: 'error', text: t('workflows.agentLog.toolFailed', { detail }) }]
  })
  // One event becomes one step of the first part's kind: a message "Hi" before a call of Read
  // gives kind "message" and the text "Hi", then "Read …" on the next line. Without parts,
  // `steps[0]` is undefined and so is the answer.
  return steps[0] && { kind: steps[0].kind, text: steps.map(({ text }) => text).join('\n') }
}

function codexStep(isCompleted: boolean, item: Record<string, unknown>): AgentLogStep | undefined {
  if (item.type === 'command_execution') {
    // A command is told when it starts and the other items when they complete, so none of them
    // appears twice.
    return isCompleted ? undefined : { kind: 'tool', text: `$ ${textOf(item.command)}` }
  }
  if (!isCompleted) return undefined
  switch (item.type) {
    case 'agent_message':
      return { kind: 'message', text: textOf(item.text) }
    case 'file_change':
      return { kind: 'tool', text: t('workflows.agentLog.edited', { changes: compactJson(item.changes) }) }
    case 'mcp_tool_call':
      return { kind: 'tool', text: `${textOf(item.server)}.${textOf(item.tool)}` }
  }
  return undefined
}

function antigravityStep(event: Record<string, unknown>): AgentLogStep | undefined {
  if (event.event === 'result') {
    const result = fieldsOf(event.result)
    // A missing status counts as a failure too.
    if (result.status !== 'SUCCESS') return failure(textOf(result.error).trim())
    return { kind: 'result', text: textOf(result.response) }
  }
  // A tool call is reported again when it has ended.
  if (event.event !== 'step_update' || event.step_type !== 'tool' || event.state !== 'ACTIVE')
    return undefined
  const tool = fieldsOf(event.tool_info)
  const text = `${textOf(tool.name) || textOf(event.tool_name)} ${compactJson(tool.parameters)}`.trim()
  return text ? { kind: 'tool', text } : undefined
}

function failure(reason: string): AgentLogStep {
  return { kind: 'error', text: reason || t('workflows.agentLog.agentFailed') }
}

const COMPACT_LENGTH = 160
const TOOL_RESULT_LENGTH = 200

export function compactJson(value: unknown): string {
  const json = JSON.stringify(value) ?? ''
  // The ellipsis takes the place of one character: JSON of 161 characters keeps its first 159 and
  // ends up 160 long.
  return json.length > COMPACT_LENGTH ? `${json.slice(0, COMPACT_LENGTH - 1)}…` : json
}

export function toolResultText(content: unknown): string {
  // A part without text still adds its separator, so `[{ text: 'no' }, {}]` gives "no " with a
  // space at the end.
  const text = Array.isArray(content) ? content.map(part => textOf(fieldsOf(part).text)).join(' ') : content
  return textOf(text).slice(0, TOOL_RESULT_LENGTH)
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : ''
}
