import type { CellPoint } from '../cell-point'

const LONGEST_PAUSE_MS = 500
const MOST_CLICKS = 3

/** Tells single, double and triple clicks on one cell apart. */
export class TerminalClickCounter {
  #last: { cell: CellPoint; time: number; count: number } | undefined

  /** `platformCount` is what the browser counted, which may know better. */
  register(cell: CellPoint, time: number, platformCount = 0): number {
    const last = this.#last
    const pause = last ? time - last.time : -1
    const isRepeated =
      last?.cell.column === cell.column &&
      last.cell.row === cell.row &&
      pause >= 0 &&
      pause <= LONGEST_PAUSE_MS
    const count = Math.min(Math.max(isRepeated ? last.count + 1 : 1, platformCount), MOST_CLICKS)
    this.#last = { cell, time, count }
    return count
  }

  reset(): void {
    this.#last = undefined
  }
}
