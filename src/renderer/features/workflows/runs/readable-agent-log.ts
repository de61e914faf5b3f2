import { type AgentLogStep, summarizeAgentLogLine } from './agent-log-line'

/** What the service writes before an agent's events. Its other lines begin in the same way. */
export const AGENT_EVENTS_MARKER = '[quillfen] events:'
const OWN_LINE = '[quillfen] '
const ATTEMPT_LINE = /^\[quillfen\] \S+ · attempt /

/** The log of an agent's step. It may also be a later part of one, which begins among events. */
export function readableAgentLog(text: string, beginsInEvents = false): AgentLogStep[] {
  let isInEvents = beginsInEvents
  return text.split('\n').flatMap(line => {
    isInEvents = holdsEventsAfter(line, isInEvents)
    const isLiteral = !isInEvents || line.startsWith(OWN_LINE)
    if (isLiteral) return line.trim() ? [{ kind: 'text', text: line }] : []
    return summarizeAgentLogLine(line) ?? []
  })
}

export function holdsEventsAfter(line: string, before: boolean): boolean {
  if (!line.startsWith(OWN_LINE)) return before
  if (line.trim() === AGENT_EVENTS_MARKER) return true
  return ATTEMPT_LINE.test(line) ? false : before
}
