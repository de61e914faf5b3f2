import { isAgentSessionId } from '../../../domain/agents/launch-agents'
import { type Conversation, titleOf } from '../conversation'
import type { GrowingFile } from '../growing-files'
import type { JsonLines, Line } from '../json-lines'

/** A conversation that is kept in files. */
export interface Transcript {
  conversation: Conversation
  /** Everything that belongs to this conversation alone, whether it exists or not. */
  ownPaths(): string[]
}

/** Gives an agent's transcripts as they are now. */
export type TranscriptReader = () => Transcript[]

/** What the lines of a transcript have told so far. */
export interface Notes {
  start?: { sessionId: string; folder: string; startedAtMs: number }
  branch?: string
  /** As the agent or the user named the conversation. */
  name?: string
  firstPrompt?: string
  lastPrompt?: string
  lastMessage?: string
  lastActiveAtMs?: number
}

/**
 * None while the transcript does not tell whose it is, or when its name tells otherwise: deleting the conversation that
 * it claims to be would take another's files.
 */
export function transcriptOf(
  provider: string,
  { path, modifiedAtMs, notes }: GrowingFile<Notes>,
  ownPaths = () => [path],
): Transcript[] {
  if (!notes.start || !isNamedAfter(path, provider, notes.start.sessionId)) return []
  const conversation = {
    provider,
    ...notes.start,
    branch: notes.branch ?? '',
    title: notes.name || notes.firstPrompt || '',
    lastPrompt: notes.lastPrompt ?? '',
    lastMessage: notes.lastMessage ?? '',
    lastActiveAtMs: notes.lastActiveAtMs ?? modifiedAtMs,
  }
  return [{ conversation, ownPaths }]
}

function isNamedAfter(path: string, provider: string, sessionId: string): boolean {
  const named = provider === 'gemini' ? sessionId.slice(0, 8) : sessionId
  return isAgentSessionId(provider, sessionId) && path.includes(named, path.lastIndexOf('/'))
}

export function startOf(sessionId: unknown, folder: unknown, time: unknown): Notes['start'] {
  if (typeof sessionId !== 'string' || typeof folder !== 'string') return undefined
  return { sessionId, folder, startedAtMs: timeOf(time) ?? 0 }
}

export function timeOf(text: unknown): number | undefined {
  return (typeof text === 'string' && Date.parse(text)) || undefined
}

/** How to tell an agent's lines: a hint for `JsonLines`, and the text of such a line. */
type Said = [hint: string, textOf: (line: Line) => string | false]

export function noteMessages(notes: Notes, lines: JsonLines, prompt: Said, answer: Said): void {
  notes.firstPrompt ||= titleOf(lines.first(...prompt))
  notes.lastPrompt = lines.last(...prompt) ?? notes.lastPrompt
  notes.lastMessage = lines.last(...answer) ?? notes.lastMessage
  // Not the file's time, which a backup or a copy changes.
  notes.lastActiveAtMs = lines.last('timestamp"', line => timeOf(line.timestamp)) ?? notes.lastActiveAtMs
}
