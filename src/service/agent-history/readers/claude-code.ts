/*
 * Turns Claude Code transcripts below the home folder into conversations. `note` condenses lines
 * into the notes kept for a file, and the reader then completes them with the id from the file
 * name. Values missing from the lines at hand leave the earlier notes in place.
 */
import { basename, join } from 'node:path'
import { fieldsOf } from '../../../domain/plain-record'
import { excerptOf, titleOf } from '../conversation'
import { GrowingFiles, pathsBelow } from '../growing-files'
import type { JsonLines, Line } from '../json-lines'
import { type Notes, noteMessages, startOf, type TranscriptReader, transcriptOf } from './transcript'

interface ClaudeNotes extends Notes {
  givenName?: string
}

export function claudeCodeReader(home: string): TranscriptReader {
  const root = join(home, '.claude')
  const files = new GrowingFiles<ClaudeNotes>(() => ({}), note)
  return () =>
    files.read(claudeCodeTranscripts(home)).flatMap(file => {
      // A fork begins with lines of its parent, so only the name tells whose the file is.
      const id = basename(file.path, '.jsonl')
      // `note` leaves the id empty, so it has to be filled in before `transcriptOf` sees the
      // notes.
      if (file.notes.start) file.notes.start.sessionId = id
      return transcriptOf('claude', file, () => [
        file.path,
        file.path.slice(0, -'.jsonl'.length),
        join(root, 'session-env', id),
        join(root, 'file-history', id),
      ])
    })
}

export function claudeCodeTranscripts(home: string): string[] {
  return pathsBelow(join(home, '.claude/projects'), /./, /^[0-9a-f-]{36}\.jsonl$/i)
}

function note(notes: ClaudeNotes, lines: JsonLines): void {
  notes.start ??= lines.first('cwd"', line => startOf('', line.cwd, line.timestamp))
  const branch = lines.last('gitBranch"', line => excerptOf(line.gitBranch))
  // Git says HEAD when no branch is checked out. Storing an empty branch lets the listing look one
  // up by folder.
  if (branch) notes.branch = branch === 'HEAD' ? '' : branch
  // Kept apart from `name`, so that a generated title arriving later cannot displace the one given
  // by hand.
  notes.givenName = lines.last('custom-title"', line => titleOf(line.customTitle)) ?? notes.givenName
  notes.name = notes.givenName ?? lines.last('ai-title"', line => titleOf(line.aiTitle)) ?? notes.name
  noteMessages(notes, lines, ['role":"user"', promptOf], ['role":"assistant"', answerOf])
}

/** Results of tools, notices and what slash commands print are "user" lines, too. */
function promptOf({ type, message, origin, isMeta, isSidechain, isCompactSummary }: Line): string | false {
  if (type !== 'user' || isMeta || isSidechain || isCompactSummary) return false
  const text = excerptOf(fieldsOf(message).content)
  // A stated origin decides alone. Without one, text that opens with a tag such as <command-name>
  // is not taken for a prompt.
  if (origin) return fieldsOf(origin).kind === 'human' && text
  return !/^(<[a-z-]+>|\[Request interrupted)/.test(text) && text
}

function answerOf({ type, message, isSidechain }: Line): string | false {
  return type === 'assistant' && !isSidechain && excerptOf(fieldsOf(message).content)
}
