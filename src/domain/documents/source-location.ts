export interface SourceLocation {
  /** From 1. */
  line: number
  /** From 0. */
  column: number
}

/** The place behind a path as compilers print it, ":12:5" or "(12,5)". They count columns from 1. */
export function sourceLocationIn(text: string): SourceLocation | undefined {
  const [, line, column = '1'] = /(?::|\()(\d+)(?:[:,](\d+))?\)?$/.exec(text) ?? []
  return line === undefined ? undefined : { line: Number(line), column: Math.max(0, Number(column) - 1) }
}
