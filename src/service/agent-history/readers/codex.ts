/*
 * Turns Codex rollout files into conversations, leaving out those of subagents. Names come from a
 * separate index file, which is read first on each call and joined to the transcripts by session
 * id.
 */
import { join } from 'node:path'
import { fieldsOf, isPlainRecord } from '../../../domain/plain-record'
import { excerptOf, titleOf } from '../conversation'
import { GrowingFiles, pathsBelow } from '../growing-files'
import type { JsonLines, Line } from '../json-lines'
import { type Notes, noteMessages, startOf, type TranscriptReader, transcriptOf } from './transcript'

interface CodexNotes extends Notes {
  isOfSubAgent?: boolean
}

export function codexReader(home: string): TranscriptReader {
  const root = join(home, '.codex')
  const files = new GrowingFiles<CodexNotes>(() => ({}), note)
  const index = new GrowingFiles(() => new Map<unknown, string>(), noteNames)
  return () => {
    const names = index.read([join(root, 'session_index.jsonl')])[0]?.notes
    return files
      .read(codexTranscripts(home))
      .filter(({ notes }) => !notes.isOfSubAgent)
      .flatMap(file => {
        // Set anew each time, because the index can gain a name while the transcript stays the
        // same. Without an index or a match the name is undefined.
        file.notes.name = names?.get(file.notes.start?.sessionId)
        return transcriptOf('codex', file)
      })
  }
}

export function codexTranscripts(home: string): string[] {
  return pathsBelow(join(home, '.codex/sessions'), /^\d+$/, /^\d+$/, /^\d+$/, /^rollout-.*\.jsonl$/)
}

function noteNames(names: Map<unknown, string>, lines: JsonLines): void {
  // A later line for the same id overwrites the earlier name, so the latest one counts.
  for (const line of lines.all('thread_name')) names.set(line.id, titleOf(line.thread_name))
}

function note(notes: CodexNotes, lines: JsonLines): void {
  // The session's own data is taken once; later calls only update the messages.
  if (!notes.start) {
    const meta = fieldsOf(lines.first('session_meta', line => line.type === 'session_meta' && line.payload))
    notes.start = startOf(meta.id, meta.cwd, meta.timestamp)
    notes.branch = excerptOf(fieldsOf(meta.git).branch)
    notes.isOfSubAgent = isPlainRecord(meta.source) && 'subagent' in meta.source
  }
  const said = (type: string) => (line: Line) => {
    const item = fieldsOf(fieldsOf(line.payload).item)
    // The hint may occur anywhere in a line, even in quoted text, so the item's type is checked as
    // well.
    return item.type === type && excerptOf(item.content)
  }
  noteMessages(notes, lines, ['UserMessage', said('UserMessage')], ['AgentMessage', said('AgentMessage')])
}
