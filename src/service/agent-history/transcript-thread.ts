/*
 * Answers calls about the conversations that four agents keep in files. `catchUp` reads them all
 * into `known`, and `select` chooses from that list without reading, so it finds nothing before
 * the first `catchUp`. `inFolder` and `delete` read one agent's transcripts anew and leave `known`
 * as it is.
 */
import { rmSync } from 'node:fs'
import { fileFailure } from '../requests/failure'
import { answerCalls } from '../threads/answer-calls'
import { type Conversation, type Selection, selectConversations } from './conversation'
import { claudeCodeReader } from './readers/claude-code'
import { codexReader } from './readers/codex'
import { geminiCliReader } from './readers/gemini-cli'
import { piReader } from './readers/pi'
import type { Transcript, TranscriptReader } from './readers/transcript'

const readers = new Map<string, TranscriptReader>()
let known: Conversation[] = []

const calls = {
  catchUp(home: string): void {
    known = [...readersOf(home).values()].flatMap(read => read()).map(conversationOf)
  },

  /** Among what the last `catchUp` has found. */
  select: (selection: Selection) => selectConversations(known, selection),

  inFolder(home: string, provider: string, folder: string) {
    return transcriptsOf(home, provider)
      .map(conversationOf)
      .filter(conversation => conversation.folder === folder)
  },

  /** Tells whether there was anything. */
  delete(home: string, provider: string, sessionId: string): boolean {
    const own = transcriptsOf(home, provider).filter(
      ({ conversation }) => conversation.sessionId === sessionId,
    )
    // The transcript goes last, so that a conversation is listed for as long as something is left of it.
    for (const path of own.flatMap(transcript => transcript.ownPaths()).reverse()) {
      try {
        // `force` passes over paths that do not exist, which `ownPaths` may name; `recursive` is
        // for folders.
        rmSync(path, { recursive: true, force: true })
      } catch (error) {
        throw fileFailure(error, path)
      }
    }
    return own.length > 0
  },
}

export type TranscriptCalls = typeof calls
answerCalls(calls)

function readersOf(home: string): Map<string, TranscriptReader> {
  // The readers stay for as long as the module lives, and keep the `home` of the first call.
  if (readers.size > 0) return readers
  return readers
    .set('claude', claudeCodeReader(home))
    .set('codex', codexReader(home))
    .set('gemini', geminiCliReader(home))
    .set('pi', piReader(home))
}

function transcriptsOf(home: string, provider: string): Transcript[] {
  // An agent without a reader here, such as 'opencode', has no transcripts: `delete` then returns
  // false.
  return readersOf(home).get(provider)?.() ?? []
}

function conversationOf({ conversation }: Transcript) {
  return conversation
}
