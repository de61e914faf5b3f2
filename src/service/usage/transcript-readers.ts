import { parseJson } from '../../domain/parse-json'
import { fieldsOf } from '../../domain/plain-record'
import { pathsBelow } from '../agent-history/growing-files'
import type { JsonLines, Line } from '../agent-history/json-lines'
import { claudeCodeTranscripts } from '../agent-history/readers/claude-code'
import { codexTranscripts } from '../agent-history/readers/codex'
import { geminiCliFolders, geminiCliTranscripts } from '../agent-history/readers/gemini-cli'
import { piTranscripts } from '../agent-history/readers/pi'
import { timeOf } from '../agent-history/readers/transcript'
import { arrayValue, stringValue } from '../state/value-readers'
import { blankNotes, noteAnswer, type ToldWindow, tokenCount, type UsageNotes } from './usage-notes'

interface UsageReader {
  transcripts(home: string): string[]
  note(notes: UsageNotes, lines: JsonLines): void
  /** For an agent whose transcripts do not name their folder. */
  folders?(home: string): (path: string) => string
}

/** The agents that keep transcripts of JSON lines, by their kind. */
export const USAGE_READERS: Readonly<Record<string, UsageReader>> = {
  codex: { transcripts: codexTranscripts, note: noteCodex },
  claude: {
    transcripts: home => [...claudeCodeTranscripts(home), ...claudeCodeSubAgents(home)],
    note: noteClaudeCode,
  },
  gemini: { transcripts: geminiCliTranscripts, note: noteGeminiCli, folders: geminiCliFolders },
  pi: { transcripts: piTranscripts, note: notePi },
}

function claudeCodeSubAgents(home: string): string[] {
  return pathsBelow(`${home}/.claude/projects`, /./, /^[0-9a-f-]{36}$/i, /^subagents$/, /\.jsonl$/)
}

/** Each block of an answer is a line of its own, with the usage of the whole answer. */
function noteClaudeCode(notes: UsageNotes, lines: JsonLines): void {
  for (const line of lines.all('"usage":{')) {
    const { id, model, usage } = fieldsOf(line.message)
    // The model "<synthetic>" stands for messages of the program itself.
    if (line.type !== 'assistant' || model === '<synthetic>') continue
    notes.folder ||= stringValue(line.cwd)
    // The last line tells whose the file is: a fork begins with lines of its parent.
    notes.sessionId = stringValue(line.sessionId)
    const told = fieldsOf(usage)
    const writtenForAnHour = tokenCount(fieldsOf(told.cache_creation).ephemeral_1h_input_tokens)
    noteAnswer(notes, {
      id,
      timestamp: line.timestamp,
      model,
      fresh: tokenCount(told.input_tokens),
      cached: tokenCount(told.cache_read_input_tokens),
      written: Math.max(0, tokenCount(told.cache_creation_input_tokens) - writtenForAnHour),
      writtenForAnHour,
      output: tokenCount(told.output_tokens),
      reasoning: tokenCount(fieldsOf(told.output_tokens_details).thinking_tokens),
    })
  }
}

/** The sums in "token_count" lines run on from a fork's parent, so only the records of single answers count. */
function noteCodex(notes: UsageNotes, lines: JsonLines): void {
  notes.folder ||= stringValue(
    lines.first('"session_meta"', line => line.type === 'session_meta' && fieldsOf(line.payload).cwd),
  )
  for (const line of lines.all('"token_usage_record"')) {
    if (line.type !== 'token_usage_record') continue
    const { response_id: id, session_id, model, usage } = fieldsOf(line.payload)
    notes.sessionId = stringValue(session_id)
    const told = fieldsOf(usage)
    const cached = tokenCount(told.cached_input_tokens)
    const written = tokenCount(told.cache_write_input_tokens)
    noteAnswer(notes, {
      id,
      timestamp: line.timestamp,
      model,
      fresh: Math.max(0, tokenCount(told.input_tokens) - cached - written),
      cached,
      written,
      output: tokenCount(told.output_tokens),
      reasoning: tokenCount(told.reasoning_output_tokens),
    })
  }
  for (const line of lines.all('"rate_limits":{')) noteCodexLimits(notes, line)
}

function noteCodexLimits({ limits }: UsageNotes, { payload, timestamp }: Line): void {
  const { limit_id, limit_name, primary, secondary } = fieldsOf(fieldsOf(payload).rate_limits)
  const windows = [primary, secondary].map(fieldsOf).flatMap((window): ToldWindow[] => {
    const { used_percent: usedPercent, window_minutes, resets_at } = window
    const windowMinutes = tokenCount(window_minutes)
    if (windowMinutes === 0 || typeof usedPercent !== 'number') return []
    const resetsAtMs = tokenCount(resets_at) * 1000
    return [{ windowMinutes, usedPercent, resetsAtMs, scope: stringValue(limit_name) }]
  })
  const toldAtMs = timeOf(timestamp)
  if (toldAtMs && windows.length > 0) limits[stringValue(limit_id)] = { toldAtMs, windows }
}

/** A message that the user takes back has been paid for all the same. */
function noteGeminiCli(notes: UsageNotes, lines: JsonLines): void {
  notes.sessionId ||= stringValue(lines.first('"sessionId"', line => line.sessionId))
  for (const line of lines.all('"tokens":{')) {
    for (const message of [line, ...arrayValue(fieldsOf(line.$set).messages)]) {
      const { id, timestamp, model, tokens } = fieldsOf(message)
      if (!tokens) continue
      const told = fieldsOf(tokens)
      const cached = tokenCount(told.cached)
      const reasoning = tokenCount(told.thoughts)
      noteAnswer(notes, {
        id,
        timestamp,
        model,
        fresh: Math.max(0, tokenCount(told.input) - cached),
        cached,
        written: 0,
        output: tokenCount(told.output) + reasoning,
        reasoning,
      })
    }
  }
}

function notePi(notes: UsageNotes, lines: JsonLines): void {
  const start = fieldsOf(lines.first('"session"', line => line.type === 'session' && line))
  notes.sessionId ||= stringValue(start.id)
  notes.folder ||= stringValue(start.cwd)
  for (const line of lines.all('"usage":{')) {
    const { role, model, usage } = fieldsOf(line.message)
    if (role !== 'assistant') continue
    const told = fieldsOf(usage)
    noteAnswer(notes, {
      // The short ids are unique only within a conversation.
      id: `${line.id} ${line.timestamp}`,
      timestamp: line.timestamp,
      model,
      fresh: tokenCount(told.input),
      cached: tokenCount(told.cacheRead),
      written: tokenCount(told.cacheWrite),
      output: tokenCount(told.output),
      costUsd: costOf(fieldsOf(told.cost).total),
    })
  }
}

/** For `openCodeUsage`, in the words of its columns. */
export function noteOpenCode(json: string): UsageNotes[] {
  const conversations = new Map<string, UsageNotes>()
  for (const row of arrayValue(parseJson(json)).map(fieldsOf)) {
    const sessionId = stringValue(row.session_id)
    const folder = stringValue(row.directory)
    const notes = conversations.get(sessionId) ?? { ...blankNotes(), sessionId, folder }
    conversations.set(sessionId, notes)
    const tokens = fieldsOf(parseJson(stringValue(row.tokens)))
    const cache = fieldsOf(tokens.cache)
    const [fresh, cached, written] = [tokens.input, cache.read, cache.write].map(tokenCount) as [
      number,
      number,
      number,
    ]
    noteAnswer(notes, {
      // A fork gives new ids to the messages that it copies, and keeps their times.
      id: `${row.created} ${row.completed}`,
      timestamp: row.created,
      model: row.model,
      fresh,
      cached,
      written,
      // Versions differ in whether the output has the reasoning in it. The total always does.
      output: Math.max(tokenCount(tokens.output), tokenCount(tokens.total) - fresh - cached - written),
      reasoning: tokenCount(tokens.reasoning),
      costUsd: costOf(row.cost),
    })
  }
  return [...conversations.values()]
}

function costOf(value: unknown): number | undefined {
  return typeof value === 'number' && value >= 0 ? value : undefined
}
