/*
 * Extends a path that stops near the right edge of one row by the word that begins the next, if
 * both look alike. Each success yields a longer reading, which is tried again on the row after it,
 * so a path can span several rows. The shorter readings stay as candidates, and the longest
 * becomes the preferred one.
 */
import { textColumns } from '../../../../domain/terminals/cells'
import { findTerminalResources } from '../../../../domain/terminals/find-terminal-resources'
import type { TerminalGrid, TerminalRun } from '../../../../domain/terminals/grid'
import { startsNewTarget } from '../../../../domain/terminals/resource-readings'
import {
  MAX_TERMINAL_RESOURCE_CANDIDATES,
  MAX_TERMINAL_RESOURCE_LENGTH,
} from '../../../../domain/terminals/terminal-resource'
import type { LinkCandidate, TerminalLink } from './terminal-link'

/** Programs that draw boxes of text break long paths by themselves and go on in the next row, in the same colour. */
export function withContinuation(grid: TerminalGrid, link: TerminalLink): TerminalLink {
  if (link.kind === 'url') return link
  const candidates = [...link.candidates]
  let reading: LinkCandidate | undefined = candidates[link.preferred]
  // A path over three rows adds two candidates. The limit also ends the search in a grid that
  // would go on matching.
  while (reading && candidates.length < MAX_TERMINAL_RESOURCE_CANDIDATES) {
    reading = continuedReading(grid, reading)
    if (reading) candidates.push(reading)
  }
  const isContinued = candidates.length > link.candidates.length
  // Without a continuation the caller gets back the very link it passed in.
  return isContinued ? { ...link, candidates, preferred: candidates.length - 1 } : link
}

function continuedReading(grid: TerminalGrid, { value, range }: LinkCandidate): LinkCandidate | undefined {
  const nextRow = range.endRow + 1
  // Up to two cells may stay free at the right for a frame: with 80 columns the path must end at
  // column 78 or later. A wrapped row is left alone, and a value ending in a slash or an extension
  // such as ".ts" counts as complete.
  const isBroken =
    nextRow < grid.rows &&
    range.endColumn >= grid.columns - 2 &&
    !grid.lines[range.endRow]?.wrapped &&
    !/(?:\/|\.[\p{L}\p{N}_-]+)$/u.test(value)
  // The end column is exclusive, so the path's last cell is one before it.
  const run = isBroken ? runAt(grid, range.endRow, range.endColumn - 1) : undefined
  const nextRun = grid.lines[nextRow]?.runs.find(({ text }) => text.trim() !== '')
  if (!run || !nextRun || !isMarked(run) || !hasSameMark(run, nextRun)) return undefined

  const indentation = /^ */.exec(nextRun.text)![0].length
  const column = nextRun.column + indentation
  const word = /^\S*/.exec(nextRun.text.slice(indentation))![0]
  // The rest may be indented, but no further than where the path starts in its first row.
  if (column > range.startColumn || word === '' || startsNewTarget(word)) return undefined
  const joined = value + word
  if (joined.length > MAX_TERMINAL_RESOURCE_LENGTH) return undefined
  // The joined text has to be recognised as one resource from its first character, or the word is
  // no part of the path.
  const resource = findTerminalResources(joined).find(
    ({ kind, candidates }) => kind === 'resource' && candidates[0]!.start === 0,
  )
  const reading = resource?.candidates[resource.preferred]
  if (!reading || reading.end <= value.length) return undefined
  // Only the accepted part of the word widens the range. If "src/fea" and "tures," give a reading
  // that ends at 12, the five columns of "tures" count and the comma does not.
  const endColumn = column + textColumns(joined.slice(value.length, reading.end))
  const text = joined.slice(0, reading.end)
  return { value: reading.value, range: { ...range, text, endRow: nextRow, endColumn } }
}

function runAt(grid: TerminalGrid, row: number, column: number): TerminalRun | undefined {
  // Widths are counted in columns, as a wide character fills two.
  return grid.lines[row]?.runs.find(
    run => run.column <= column && column < run.column + textColumns(run.text),
  )
}

/** Plain text below a path is seldom its rest. */
function isMarked({ hyperlink, style }: TerminalRun): boolean {
  return !hyperlink && (!style.foregroundDefault || style.underline !== 0)
}

function hasSameMark({ style: one }: TerminalRun, { hyperlink, style: other }: TerminalRun): boolean {
  return (
    !hyperlink &&
    one.foreground === other.foreground &&
    one.foregroundDefault === other.foregroundDefault &&
    one.underline === other.underline
  )
}
