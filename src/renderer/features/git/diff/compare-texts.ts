import { Change, Chunk, type DiffConfig, diff } from '@codemirror/merge'
import { Text } from '@codemirror/state'
import { withLineFeeds } from '../../../../domain/documents/line-endings'

const DIFF_LINE_CODE_BASE = 256
/** The codes end below the surrogates, which the comparison would take in pairs. */
const MOST_DISTINCT_LINES = 0xd800 - DIFF_LINE_CODE_BASE
/** After this long a comparison goes on roughly. */
const LINES_TIMEOUT_MS = 1000
const WITHIN_LINES_TIMEOUT_MS = 200

export interface Comparison {
  oldText: Text
  newText: Text
  /** Hands an editor the differences, which it would otherwise look for again. */
  diffConfig: DiffConfig
  added: number
  removed: number
  changes: number
}

export function compareTexts(committed: string, present: string): Comparison {
  // Git may convert line ends on the way, so they count only when nothing else differs.
  const plain = [withLineFeeds(committed), withLineFeeds(present)] as const
  const [a, b] = plain[0] === plain[1] ? [committed, present] : plain
  const oldText = Text.of(a.split('\n'))
  const newText = Text.of(b.split('\n'))
  const differences = findDifferences(a, b)
  const diffConfig = { override: () => [...differences] }
  const changes = Chunk.build(oldText, newText, diffConfig).length
  return { oldText, newText, diffConfig, changes, ...countLines(splitDiffLines(a), splitDiffLines(b)) }
}

/** Lines first, then letters within those that differ. All letters at once take seconds in a large file. */
function findDifferences(a: string, b: string): readonly Change[] {
  const oldLines = a.split(/(?<=\n)/).filter(Boolean)
  const newLines = b.split(/(?<=\n)/).filter(Boolean)
  const stretches = diffLines(oldLines, newLines)
  if (!stretches) return diff(a, b, { timeout: LINES_TIMEOUT_MS })

  const oldStarts = lineStarts(oldLines)
  const newStarts = lineStarts(newLines)
  const deadline = Date.now() + WITHIN_LINES_TIMEOUT_MS
  return stretches.flatMap(lines => {
    const [fromA, toA] = [oldStarts[lines.fromA]!, oldStarts[lines.toA]!]
    const [fromB, toB] = [newStarts[lines.fromB]!, newStarts[lines.toB]!]
    const timeout = deadline - Date.now()
    if (timeout <= 0) return new Change(fromA, toA, fromB, toB)
    return diff(a.slice(fromA, toA), b.slice(fromB, toB), { timeout }).map(
      change =>
        new Change(fromA + change.fromA, fromA + change.toA, fromB + change.fromB, fromB + change.toB),
    )
  })
}

function countLines(oldLines: string[], newLines: string[]): { added: number; removed: number } {
  const stretches = diffLines(oldLines, newLines) ?? [new Change(0, oldLines.length, 0, newLines.length)]
  return {
    added: stretches.reduce((lines, { fromB, toB }) => lines + toB - fromB, 0),
    removed: stretches.reduce((lines, { fromA, toA }) => lines + toA - fromA, 0),
  }
}

/** Compares with one character for each distinct line. Nothing when there are too many of them. */
function diffLines(oldLines: string[], newLines: string[]): readonly Change[] | undefined {
  const distinct = [...new Set(oldLines.concat(newLines))]
  if (distinct.length > MOST_DISTINCT_LINES) return undefined
  const codes = new Map(
    distinct.map((line, index) => [line, String.fromCharCode(DIFF_LINE_CODE_BASE + index)]),
  )
  const encode = (lines: string[]) => lines.map(line => codes.get(line)).join('')
  return diff(encode(oldLines), encode(newLines), { timeout: LINES_TIMEOUT_MS })
}

function splitDiffLines(text: string): string[] {
  return text === '' ? [] : text.replace(/\n$/, '').split('\n')
}

function lineStarts(lines: string[]): number[] {
  const starts = [0]
  for (const line of lines) starts.push(starts.at(-1)! + line.length)
  return starts
}
