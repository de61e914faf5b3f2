/*
 * Lists pi's conversations from the `.jsonl` files below its sessions folder, with notes kept for
 * each file.
 */
import { join } from 'node:path'
import { fieldsOf } from '../../../domain/plain-record'
import { excerptOf, titleOf } from '../conversation'
import { GrowingFiles, pathsBelow } from '../growing-files'
import type { JsonLines, Line } from '../json-lines'
import { type Notes, noteMessages, startOf, type TranscriptReader, transcriptOf } from './transcript'

export function piReader(home: string): TranscriptReader {
  // Made once per reader, outside the returned function, so that later calls go on with the same
  // notes.
  const files = new GrowingFiles<Notes>(() => ({}), note)
  return () => files.read(piTranscripts(home)).flatMap(file => transcriptOf('pi', file))
}

export function piTranscripts(home: string): string[] {
  return pathsBelow(join(home, '.pi/agent/sessions'), /./, /\.jsonl$/)
}

function note(notes: Notes, lines: JsonLines): void {
  notes.start ??= lines.first('"session"', line => startOf(line.id, line.cwd, line.timestamp))
  // Newer lines may hold no name; the one noted before then stays.
  notes.name = lines.last('session_info', line => titleOf(line.name)) ?? notes.name
  const said = (role: string) => (line: Line) => {
    const message = fieldsOf(line.message)
    // False for another role, since the hint matches mere text and not the parsed field.
    return message.role === role && excerptOf(message.content)
  }
  noteMessages(notes, lines, ['role":"user"', said('user')], ['role":"assistant"', said('assistant')])
}
