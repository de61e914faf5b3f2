export interface DiffLine {
  kind: 'same' | 'removed' | 'added'
  text: string
}

/** As many pairs of lines as are compared in a moment. */
const MOST_PAIRS = 4_000_000

/** The fewest lines that turn one text into the other. A large part that differs throughout is one block each. */
export function diffLines(before: string, after: string): DiffLine[] {
  const [left, right] = [before.split('\n'), after.split('\n')]
  const shorter = Math.min(left.length, right.length)
  let start = 0
  while (start < shorter && left[start] === right[start]) start++
  let end = 0
  while (end < shorter - start && left.at(-1 - end) === right.at(-1 - end)) end++

  const [removed, added] = [left.slice(start, left.length - end), right.slice(start, right.length - end)]
  return [
    ...linesOf('same', left.slice(0, start)),
    ...(removed.length * added.length > MOST_PAIRS
      ? [...linesOf('removed', removed), ...linesOf('added', added)]
      : diffMiddle(removed, added)),
    ...linesOf('same', left.slice(left.length - end)),
  ]
}

function linesOf(kind: DiffLine['kind'], lines: readonly string[]): DiffLine[] {
  return lines.map(text => ({ kind, text }))
}

function diffMiddle(left: readonly string[], right: readonly string[]): DiffLine[] {
  const width = right.length + 1
  /** How many lines the rests of both have in common, from each pair of lines on. */
  const common = new Uint32Array((left.length + 1) * width)
  const commonFrom = (i: number, j: number) => common[i * width + j]!
  for (let i = left.length - 1; i >= 0; i--) {
    for (let j = right.length - 1; j >= 0; j--) {
      common[i * width + j] =
        left[i] === right[j]
          ? commonFrom(i + 1, j + 1) + 1
          : Math.max(commonFrom(i + 1, j), commonFrom(i, j + 1))
    }
  }

  const lines: DiffLine[] = []
  let [i, j] = [0, 0]
  while (i < left.length && j < right.length) {
    if (left[i] === right[j]) {
      lines.push({ kind: 'same', text: left[i++]! })
      j++
    } else if (commonFrom(i + 1, j) >= commonFrom(i, j + 1)) lines.push({ kind: 'removed', text: left[i++]! })
    else lines.push({ kind: 'added', text: right[j++]! })
  }
  return [...lines, ...linesOf('removed', left.slice(i)), ...linesOf('added', right.slice(j))]
}
