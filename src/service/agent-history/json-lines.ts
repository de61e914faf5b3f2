import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'

const LINE_FEED = 10

export type Line = Record<string, unknown>
/** Gives something empty for a line that is not the wanted one. */
type Pick<Value> = (line: Line) => Value | undefined | false

/**
 * Whole lines of a transcript. Most of a transcript is of no interest, so only lines that hold a `hint` are parsed,
 * and no more of them than needed. Damaged lines are passed over.
 */
export class JsonLines {
  constructor(private readonly bytes: Buffer) {}

  *all(hint: string): Generator<Line> {
    for (let at = this.bytes.indexOf(hint); at >= 0; ) {
      const { line, end } = this.lineAround(at)
      if (line) yield line
      at = this.bytes.indexOf(hint, end)
    }
  }

  first<Value>(hint: string, pick: Pick<Value>): Value | undefined {
    for (const line of this.all(hint)) {
      const value = pick(line)
      if (value) return value
    }
    return undefined
  }

  last<Value>(hint: string, pick: Pick<Value>): Value | undefined {
    for (let at = this.bytes.lastIndexOf(hint); at >= 0; ) {
      const { line, start } = this.lineAround(at)
      const value = line && pick(line)
      if (value) return value
      at = start === 0 ? -1 : this.bytes.lastIndexOf(hint, start - 1)
    }
    return undefined
  }

  private lineAround(at: number) {
    const start = this.bytes.lastIndexOf(LINE_FEED, at) + 1
    const end = this.bytes.indexOf(LINE_FEED, at)
    const value = parseJson(this.bytes.toString('utf8', start, end))
    return { start, end, line: isPlainRecord(value) ? value : undefined }
  }
}
