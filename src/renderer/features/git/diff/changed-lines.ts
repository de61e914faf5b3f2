import { Change, diff } from '@codemirror/merge'

const DIFF_LINE_CODE_BASE = 256
/** The codes end below the surrogates, which the comparison would take in pairs. */
export const MOST_DISTINCT_LINES = 0xd800 - DIFF_LINE_CODE_BASE
const MOST_LINES_AT_ONCE = 20_000
/** After this long a comparison goes on roughly. */
const TIMEOUT_MS = 1000
/** Going on roughly heeds no clock, and takes minutes for millions of lines. With a limit it gives up. */
const SCAN_LIMIT = 10_000

/** The stretches of lines that differ. */
export function changedLines(oldLines: string[], newLines: string[]): Change[] {
  // A line that one side lacks differs anyway, and the time grows with the square of the differences.
  const oldPlaces = placesOfShared(oldLines, newLines)
  const newPlaces = placesOfShared(newLines, oldLines)
  const differences = diffBetweenLandmarks(
    oldPlaces.map(place => oldLines[place]!),
    newPlaces.map(place => newLines[place]!),
    Date.now() + TIMEOUT_MS,
  )

  const stretches: Change[] = []
  let [fromA, fromB] = [0, 0]
  const keepLine = (a: number, b: number) => {
    if (a > fromA || b > fromB) stretches.push(new Change(fromA, a, fromB, b))
    fromA = a + 1
    fromB = b + 1
  }
  let [a, b] = [0, 0]
  for (const next of differences) {
    while (a < next.fromA) keepLine(oldPlaces[a++]!, newPlaces[b++]!)
    a = next.toA
    b = next.toB
  }
  while (a < oldPlaces.length) keepLine(oldPlaces[a++]!, newPlaces[b++]!)
  keepLine(oldLines.length, newLines.length)
  return joinStretches(stretches, oldLines, newLines)
}

export function moveChange({ fromA, toA, fromB, toB }: Change, byA: number, byB: number): Change {
  return new Change(fromA + byA, toA + byA, fromB + byB, toB + byB)
}

/** A new block with a blank line in it is one stretch, if the blank line that was there can as well be its neighbour. */
function joinStretches(stretches: Change[], oldLines: string[], newLines: string[]): Change[] {
  const joined: Change[] = []
  for (const next of stretches) {
    const last = joined.at(-1)
    const gap = last ? next.fromA - last.toA : 0
    const isKept = (a: number, b: number) =>
      oldLines.slice(a, a + gap).every((line, index) => line === newLines[b + index])
    if (last && isKept(next.toA - gap, next.toB - gap)) {
      joined.splice(-1, 1, new Change(last.fromA, next.toA - gap, last.fromB, next.toB - gap))
    } else if (last && isKept(last.fromA, last.fromB)) {
      joined.splice(-1, 1, new Change(last.fromA + gap, next.toA, last.fromB + gap, next.toB))
    } else joined.push(next)
  }
  return joined
}

function placesOfShared(lines: string[], otherLines: string[]): number[] {
  const others = new Set(otherLines)
  return [...lines.keys()].filter(place => others.has(lines[place]!))
}

/** Lines that each side has once cut a long comparison, whose time grows faster than its length, into short ones. */
function diffBetweenLandmarks(oldLines: string[], newLines: string[], deadline: number): readonly Change[] {
  if (oldLines.length + newLines.length <= MOST_LINES_AT_ONCE) {
    return diffSharedLines(oldLines, newLines, deadline)
  }
  const changes: Change[] = []
  let [a, b] = [0, 0]
  for (const [nextA, nextB] of [
    ...landmarks(oldLines, newLines),
    [oldLines.length, newLines.length] as const,
  ]) {
    if (nextA > a || nextB > b) {
      const between = diffSharedLines(oldLines.slice(a, nextA), newLines.slice(b, nextB), deadline)
      for (const change of between) changes.push(moveChange(change, a, b))
    }
    a = nextA + 1
    b = nextB + 1
  }
  return changes
}

/** The places of the most such lines that stand in the same order on both sides. */
function landmarks(oldLines: string[], newLines: string[]): [number, number][] {
  interface Row {
    places: [number, number]
    before: Row | undefined
  }
  /** For each length, the row that ends earliest. */
  const rows: Row[] = []
  const newPlaces = placesOfSingle(newLines)
  for (const [line, a] of placesOfSingle(oldLines)) {
    const b = newPlaces.get(line)
    if (b === undefined) continue
    let [low, high] = [0, rows.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (rows[middle]!.places[1] < b) low = middle + 1
      else high = middle
    }
    rows[low] = { places: [a, b], before: rows[low - 1] }
  }
  const longest: [number, number][] = []
  for (let row = rows.at(-1); row; row = row.before) longest.push(row.places)
  return longest.reverse()
}

function placesOfSingle(lines: string[]): Map<string, number> {
  const places = new Map<string, number>()
  const repeated = new Set<string>()
  for (const [place, line] of lines.entries()) {
    if (places.has(line)) repeated.add(line)
    else places.set(line, place)
  }
  for (const line of repeated) places.delete(line)
  return places
}

/** Compares with one character for each distinct line, and in halves when there are too many of them. */
function diffSharedLines(oldLines: string[], newLines: string[], deadline: number): readonly Change[] {
  const distinct = [...new Set(oldLines.concat(newLines))]
  if (distinct.length > MOST_DISTINCT_LINES) {
    const [a, b] = [oldLines.length >> 1, newLines.length >> 1]
    const before = diffSharedLines(oldLines.slice(0, a), newLines.slice(0, b), deadline)
    const after = diffSharedLines(oldLines.slice(a), newLines.slice(b), deadline)
    return before.concat(after.map(change => moveChange(change, a, b)))
  }
  const codes = new Map(
    distinct.map((line, index) => [line, String.fromCharCode(DIFF_LINE_CODE_BASE + index)]),
  )
  const encode = (lines: string[]) => lines.map(line => codes.get(line)).join('')
  const timeout = Math.max(1, deadline - Date.now())
  return diff(encode(oldLines), encode(newLines), { timeout, scanLimit: SCAN_LIMIT })
}
