import { Change, Chunk, diff, presentableDiff } from '@codemirror/merge'
import { Text } from '@codemirror/state'
import { withLineFeeds } from '../../../../domain/documents/line-endings'
import { changedLines, MOST_DISTINCT_LINES, moveChange } from './changed-lines'

/** An editor of more would hold the window for seconds. */
const MOST_LINES = 1_000_000
/** The time to join changes that are close grows with the square of their number. */
const MOST_CHANGES = 32_000
/** So many the editor joins in a moment. */
const MOST_LEFT_TO_EDITOR = 5000
const WITHIN_LINES_TIMEOUT_MS = 200
/** The comparison does not heed its timeout in every step, and would take a minute in a bundle. */
const MOST_LETTERS_COMPARED = 50_000
/** The unified layout draws a removed line whole, which for that of a bundle holds the window for many seconds. */
const LONGEST_UNIFIED_LINE = 100_000

export interface Comparison {
  /** Whether no line of the old text is too long for the unified layout. */
  canUnify: boolean
  /** With a line feed between lines. */
  oldText: string
  newText: string
  /** They lose their class on the way from a worker. */
  differences: readonly Pick<Change, 'fromA' | 'toA' | 'fromB' | 'toB'>[]
  added: number
  removed: number
  changes: number
  /** What has become of the line break at the end, which no editor shows. */
  lastBreak?: 'added' | 'removed'
}

export function compareContents(committed: Uint8Array, present: Uint8Array): Comparison | 'tooLarge' {
  if (hasTooManyLines(committed, present)) return 'tooLarge'
  const [oldText = '', newText = ''] = textsOf(committed, present)
  return compareTexts(oldText, newText)
}

export function hasTooManyLines(...contents: Uint8Array[]): boolean {
  const lineFeed = 10
  let lines = 0
  for (const content of contents) {
    for (let at = content.indexOf(lineFeed); at >= 0; at = content.indexOf(lineFeed, at + 1)) {
      if (++lines > MOST_LINES) return true
    }
  }
  return false
}

/**
 * Whatever differs in the contents does so in these texts. In UTF-8 all that is none reads alike, such as a letter of an older
 * encoding and what a careless program has left of it.
 */
export function textsOf(...contents: Uint8Array[]): string[] {
  const decode = (encoding: string) =>
    contents.map(content => new TextDecoder(encoding, { fatal: true, ignoreBOM: true }).decode(content))
  try {
    const texts = decode('utf-8')
    const areMarked = texts.every(text => text === '' || text.startsWith('\ufeff'))
    return areMarked ? texts.map(text => text.slice(1)) : texts
  } catch {
    return decode('windows-1252')
  }
}

export function compareTexts(committed: string, present: string): Comparison {
  const plain = [withLineFeeds(committed), withLineFeeds(present)] as const
  // Git may convert the line ends of a whole file on the way, so those count only when nothing else differs.
  const [oldShare, newShare] = [shareOfCRLF(committed, plain[0]), shareOfCRLF(present, plain[1])]
  const areUniform = [oldShare, newShare].every(Number.isInteger)
  const areLineEndsConverted =
    plain[0] !== plain[1] && (areUniform || Math.round(oldShare) !== Math.round(newShare))
  const [oldWhole, newWhole] = committed === present || areLineEndsConverted ? plain : [committed, present]
  const lastBreak = changeOfLastBreak(oldWhole, newWhole)
  const [oldText, newText] = lastBreak
    ? [withoutLastBreak(oldWhole), withoutLastBreak(newWhole)]
    : [oldWhole, newWhole]
  const found = findDifferences(oldText, newText)
  // The last line has then changed, also where its letters have not.
  if (lastBreak) found.push(new Change(oldText.length, oldText.length, newText.length, newText.length))
  const differences =
    found.length > MOST_LEFT_TO_EDITOR ? presentableDiff(oldText, newText, { override: () => found }) : found
  const [oldLines, newLines] = [oldText.split('\n'), newText.split('\n')]
  const override = () => differences.slice()
  const changes = Chunk.build(Text.of(oldLines), Text.of(newLines), { override }).length
  const canUnify = oldLines.every(line => line.length <= LONGEST_UNIFIED_LINE)
  const counts = countLines(splitDiffLines(oldWhole), splitDiffLines(newWhole))
  return { oldText, newText, canUnify, differences, changes, lastBreak, ...counts }
}

/** Among the line ends of the text: 0 for none, 1 for all. */
function shareOfCRLF(text: string, plain: string): number {
  const found = text.length - plain.length
  return found && found / (plain.split('\n').length - 1)
}

function changeOfLastBreak(committed: string, present: string): Comparison['lastBreak'] {
  const isThere = present.endsWith('\n')
  if (committed.endsWith('\n') === isThere) return undefined
  if (withoutLastBreak(committed) === '' || withoutLastBreak(present) === '') return undefined
  return isThere ? 'added' : 'removed'
}

/** Lines first, then letters within those that differ. All letters at once take seconds in a large file. */
function findDifferences(a: string, b: string): Change[] {
  const oldLines = linesWithBreaks(a)
  const newLines = linesWithBreaks(b)
  const oldStarts = lineStarts(oldLines)
  const newStarts = lineStarts(newLines)
  const deadline = Date.now() + WITHIN_LINES_TIMEOUT_MS
  return withRestAsOne(changedLines(oldLines, newLines)).flatMap(lines => {
    const [fromA, toA] = [oldStarts[lines.fromA]!, oldStarts[lines.toA]!]
    const [fromB, toB] = [newStarts[lines.fromB]!, newStarts[lines.toB]!]
    const timeout = deadline - Date.now()
    const letters = Math.max(toA - fromA, toB - fromB)
    if (timeout <= 0 || letters > MOST_LETTERS_COMPARED) return new Change(fromA, toA, fromB, toB)
    return diff(a.slice(fromA, toA), b.slice(fromB, toB), { timeout }).map(change =>
      moveChange(change, fromA, fromB),
    )
  })
}

function withRestAsOne(changes: Change[]): Change[] {
  const [first, last] = [changes[MOST_CHANGES], changes.at(-1)]
  if (!first || !last) return changes
  return [...changes.slice(0, MOST_CHANGES), new Change(first.fromA, last.toA, first.fromB, last.toB)]
}

function countLines(oldLines: string[], newLines: string[]): { added: number; removed: number } {
  if (new Set(oldLines.concat(newLines)).size > MOST_DISTINCT_LINES) {
    return { added: newLines.length, removed: oldLines.length }
  }
  const stretches = changedLines(oldLines, newLines)
  return {
    added: stretches.reduce((lines, { fromB, toB }) => lines + toB - fromB, 0),
    removed: stretches.reduce((lines, { fromA, toA }) => lines + toA - fromA, 0),
  }
}

function splitDiffLines(text: string): string[] {
  return text === '' ? [] : withoutLastBreak(text).split('\n')
}

function withoutLastBreak(text: string): string {
  return text.replace(/\n$/, '')
}

/** A pattern that splits them takes four times as long. */
function linesWithBreaks(text: string): string[] {
  const lines: string[] = []
  for (let start = 0, end = 0; start < text.length; start = end) {
    end = text.indexOf('\n', start) + 1 || text.length
    lines.push(text.slice(start, end))
  }
  return lines
}

function lineStarts(lines: string[]): number[] {
  const starts = [0]
  for (const line of lines) starts.push(starts.at(-1)! + line.length)
  return starts
}
