import type { Root } from 'hast'
import { useEffect, useEffectEvent, useState } from 'react'
import { hasMoreLines } from '../../../domain/previews/markdown-parts'
import { MarkdownReader } from './markdown-reader'
import { readMarkdown } from './read-markdown'

export interface Reading {
  text: string
  result: Root | 'unreadable' | 'too long'
}

/** These cost little, whatever is in them, so the window reads them itself: an ordinary message is there at once. */
const LONGEST_READ_AT_ONCE = 1000
/** It takes seconds to lay out more. */
const LONGEST_UNREAD = 1_000_000
const MOST_UNREAD_LINES = 50_000

/** What the parts of a document say, as far as they are read. Until then, what stood in their places before stays. */
export function useReadings(parts: readonly string[], isVisible = true): readonly Reading[] {
  const [readings, setReadings] = useState(() => parts.slice(0, 1).filter(isShort).map(readAtOnce))
  const read = useEffectEvent((signal: AbortSignal) => readParts(parts, readings, signal, setReadings))

  // biome-ignore lint/correctness/useExhaustiveDependencies: other parts have to be read
  useEffect(() => {
    if (!isVisible) return
    const abort = new AbortController()
    void read(abort.signal)
    return () => abort.abort()
  }, [parts, isVisible])

  return readings
}

async function readParts(
  parts: readonly string[],
  before: readonly Reading[],
  signal: AbortSignal,
  onRead: (readings: Reading[]) => void,
): Promise<void> {
  if (parts.length === before.length && parts.every((text, index) => text === before[index]!.text)) return
  const known = new Map(before.map(reading => [reading.text, reading]))
  const reader = new MarkdownReader(signal)
  const readings = before.slice(0, parts.length)
  let unread = ''
  for (const [index, text] of parts.entries()) {
    const reading = known.get(text) ?? (isShort(text) ? readAtOnce(text) : await readElsewhere(text))
    if (signal.aborted) return
    if (reading.result === 'unreadable') unread += text
    readings[index] = reading
    onRead([...readings])
  }
  reader.end()

  async function readElsewhere(text: string): Promise<Reading> {
    const tree = await reader.read(text)
    return { text, result: tree ?? (isTooLong(unread + text) ? 'too long' : 'unreadable') }
  }
}

function isShort(text: string): boolean {
  return text.length <= LONGEST_READ_AT_ONCE
}

function readAtOnce(text: string): Reading {
  return { text, result: readMarkdown(text) ?? 'unreadable' }
}

/** All that a document shows as it is written. */
function isTooLong(unread: string): boolean {
  return unread.length > LONGEST_UNREAD || hasMoreLines(unread, MOST_UNREAD_LINES)
}
