/*
 * Finds the least painting that turns one terminal picture into the next. Rows are compared
 * through a callback, first to detect whether the content scrolled, then to list the rows that
 * moving the old picture does not get right. The renderer must move the picture by `shift` before
 * it sets the listed rows, since their numbers are those of the next picture.
 */
import type { TerminalRow } from '../../../../domain/terminals/grid'

/** How the last picture becomes the next one: moved down by `shift` rows (up, if negative), then `rows` painted. */
interface RepaintPlan {
  shift: number
  rows: number[]
}

/** `isSame` tells whether a row of the last picture looks like a row of the next one. */
export function planRepaint(
  rowCount: number,
  isSame: (lastRow: number, nextRow: number) => boolean,
): RepaintPlan {
  const shift = detectShift(rowCount, isSame)
  const rows: number[] = []
  for (let row = 0; row < rowCount; row++) {
    // With a shift of -1, row 3 takes what was row 4. A source outside the last picture means that
    // the row has just come in, so it is painted without a comparison.
    const source = row - shift
    if (source < 0 || source >= rowCount || !isSame(source, row)) rows.push(row)
  }
  return { shift, rows }
}

const MOST_CANDIDATES = 16

function detectShift(rowCount: number, isSame: (lastRow: number, nextRow: number) => boolean): number {
  const countSame = (shift: number) => {
    // Counts just the rows that both pictures share after the move: 24 rows and a shift of 2 leave
    // rows 2 to 23.
    let count = 0
    const end = Math.min(rowCount, rowCount + shift)
    for (let row = Math.max(0, shift); row < end; row++) if (isSame(row - shift, row)) count++
    return count
  }
  let best = 0
  let bestCount = countSame(0)
  // Nothing changed, so no shift can do better.
  if (bestCount === rowCount) return 0
  const candidates: number[] = []
  for (let distance = 1; distance < rowCount && candidates.length < MOST_CANDIDATES; distance++) {
    // A shift is tried only if it takes the old top row to an equal row, or brings an equal row to
    // the top. This spares a full count for every distance.
    if (isSame(0, distance)) candidates.push(distance)
    if (isSame(distance, 0)) candidates.push(-distance)
  }
  for (const shift of candidates) {
    const count = countSame(shift)
    // A tie keeps the earlier choice: no shift at all, or the shorter distance.
    if (count > bestCount) {
      best = shift
      bestCount = count
    }
  }
  return best
}

export function isSameTerminalRow(one: TerminalRow | undefined, other: TerminalRow | undefined): boolean {
  if (one === other) return true
  if (!one || !other || one.wrapped !== other.wrapped || one.runs.length !== other.runs.length) return false
  return one.runs.every((run, index) => {
    const { column, text, style } = other.runs[index]!
    return (
      run.column === column &&
      run.text === text &&
      (run.style === style ||
        (run.style.foreground === style.foreground &&
          run.style.background === style.background &&
          run.style.foregroundDefault === style.foregroundDefault &&
          run.style.backgroundDefault === style.backgroundDefault &&
          run.style.underlineColor === style.underlineColor &&
          run.style.flags === style.flags &&
          run.style.underline === style.underline))
    )
  })
}
