export interface LineLocation {
  /** From 1. */
  line: number
  /** From 0. */
  column: number
}

/** A heading is found only in a preview, and a line only in the source. */
export type SourceLocation = LineLocation | { heading: string }

/**
 * The place that tools print behind a path: ":12:5", "(12,5)", ":12:text", ":12-20" or "#L12". They count columns from 1.
 */
export function sourceLocationBehind(path: string, printed: string): SourceLocation | undefined {
  const behind = printed.split(path.replace(/^\.\//, ''))[1] ?? ''
  const [, line, column = '1'] = /^(?:[:(]|#L)(\d+)(?:[:,](\d+)(?=[:)]|$))?/.exec(behind) ?? []
  return line === undefined ? undefined : { line: Number(line), column: Math.max(0, Number(column) - 1) }
}
