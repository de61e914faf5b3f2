/*
 * Turns Gemini CLI transcripts into conversations by replaying their lines in order. Lines can
 * add, replace or remove messages, so `noteLine` maintains a small map of them, and `note` derives
 * the prompts and the last answer from what is left. The folder is not taken from the transcript
 * but found through the name of the directory it lies under.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parseJson } from '../../../domain/parse-json'
import { fieldsOf } from '../../../domain/plain-record'
import { arrayValue } from '../../state/value-readers'
import { excerptOf, titleOf } from '../conversation'
import { GrowingFiles, pathsBelow, unlessUnreadable } from '../growing-files'
import type { JsonLines, Line } from '../json-lines'
import { type Notes, startOf, type TranscriptReader, timeOf, transcriptOf } from './transcript'

/** Later lines replace and remove messages. This many are kept at each end of a conversation. */
const KEPT_MESSAGES = 10

interface GeminiNotes extends Notes {
  isOfSubAgent?: boolean
  messages: Map<unknown, { type: unknown; text: string }>
}

export function geminiCliReader(home: string): TranscriptReader {
  const files = new GrowingFiles<GeminiNotes>(() => ({ messages: new Map() }), note)
  return () => {
    // Read on each call, so a folder registered since the last one is found.
    const folderOf = geminiCliFolders(home)
    return files.read(geminiCliTranscripts(home)).flatMap(file => {
      const { start, isOfSubAgent } = file.notes
      if (!start || isOfSubAgent) return []
      start.folder = folderOf(file.path)
      return transcriptOf('gemini', file)
    })
  }
}

export function geminiCliTranscripts(home: string): string[] {
  return pathsBelow(join(home, '.gemini/tmp'), /./, /^chats$/, /^session-.*\.jsonl$/)
}

/** A transcript lies under a name for its folder. */
export function geminiCliFolders(home: string): (path: string) => string {
  const text = unlessUnreadable(() => readFileSync(join(home, '.gemini/projects.json'), 'utf8'))
  const names = fieldsOf(fieldsOf(parseJson(text ?? '')).projects)
  // Turns folder-to-name into name-to-folder. If two folders share a name, the later entry wins.
  const folders = new Map<unknown, string>(Object.entries(names).map(([folder, name]) => [name, folder]))
  // For tmp/demo/chats/session-1.jsonl the third part from the end is "demo". An unknown name
  // gives an empty folder.
  return path => folders.get(path.split('/').at(-3)) ?? ''
}

function note(notes: GeminiNotes, lines: JsonLines): void {
  // Every line with an object holds a brace, so none is skipped: each may change what earlier ones
  // said.
  for (const line of lines.all('{')) noteLine(notes, line)
  const said = (type: string) => [...notes.messages.values()].filter(message => message.type === type)
  notes.firstPrompt = titleOf(said('user')[0]?.text)
  notes.lastPrompt = said('user').at(-1)?.text
  notes.lastMessage = said('gemini').at(-1)?.text
}

function noteLine(notes: GeminiNotes, line: Line): void {
  if (line.sessionId) {
    notes.start ??= startOf(line.sessionId, '', line.startTime)
    notes.isOfSubAgent = line.kind === 'subagent'
  }
  if (line.id) noteMessage(notes, line)
  const { summary, messages } = fieldsOf(line.$set)
  if (summary) notes.name = titleOf(summary)
  // A list given by `$set` replaces the whole conversation, so the old messages go before the new
  // ones are added.
  if (messages) notes.messages.clear()
  for (const message of arrayValue(messages)) noteMessage(notes, fieldsOf(message))
  for (const id of arrayValue(fieldsOf(line.$patch).removeIds)) notes.messages.delete(id)
}

function noteMessage(notes: GeminiNotes, { id, type, content, displayContent, timestamp }: Line): void {
  // Files that a prompt names are part of its content, but not of what was shown.
  const text = excerptOf(displayContent ?? content)
  if ((type !== 'user' && type !== 'gemini') || !text || text.startsWith('<session_context>')) return
  // Setting a known id again keeps its place in the map, so a replaced message does not move to
  // the end.
  notes.messages.set(id, { type, text })
  notes.lastActiveAtMs = timeOf(timestamp) ?? notes.lastActiveAtMs
  // At 21 messages the one at index 10 goes, which leaves the first 10 and the latest 10. The
  // first prompt and the last answer thus survive in long conversations.
  if (notes.messages.size > 2 * KEPT_MESSAGES)
    notes.messages.delete([...notes.messages.keys()][KEPT_MESSAGES])
}
