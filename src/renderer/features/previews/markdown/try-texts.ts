import { hasMoreLines } from '../../../../domain/previews/markdown-parts'
import { TrialReader } from './trial-reader'

export type Trial = 'readable' | 'unreadable' | 'too long'

const LONGEST_UNTRIED = 10_000
/** Each costs more for each other one that is there, and the most when they stand in one another. */
const MOST_UNTRIED_MARKS = 600
/** It takes seconds to lay out more. */
const LONGEST_UNREAD = 1_000_000
const MOST_UNREAD_LINES = 50_000

export function needsTrial(text: string): boolean {
  return text.length > LONGEST_UNTRIED || countMarks(text) > MOST_UNTRIED_MARKS
}

/** Brings the trials up to the texts of a document. */
export async function tryTexts(
  texts: readonly string[],
  trials: Map<string, Trial>,
  signal: AbortSignal,
  onTrial: () => void,
): Promise<void> {
  for (const text of trials.keys()) if (!texts.includes(text)) trials.delete(text)
  const reader = new TrialReader(signal)
  let unread = ''
  for (const text of texts.filter(needsTrial)) {
    if (!trials.has(text)) {
      const isReadable = await reader.canRead(text)
      if (signal.aborted) return
      trials.set(text, isReadable ? 'readable' : isTooLong(unread + text) ? 'too long' : 'unreadable')
      onTrial()
    }
    if (trials.get(text) === 'unreadable') unread += text
  }
  reader.end()
}

/** Of what may begin a quote, an entry of a list, a cell, a link or emphasis. */
function countMarks(text: string): number {
  return text.match(/[>|[*_=~`]|[+\-.)]\s/g)?.length ?? 0
}

/** All that a document shows as it is written. */
function isTooLong(unread: string): boolean {
  return unread.length > LONGEST_UNREAD || hasMoreLines(unread, MOST_UNREAD_LINES)
}
