import { firstRowOf, isApplicationMode, type TerminalFrame } from './terminal-frame'
import { ALL_ROWS, type TerminalView } from './terminal-view'

export interface Screenful {
  frame: TerminalFrame
  /** From this row on, all has been seen that was there in the beginning. */
  seenFrom: bigint
}

/**
 * Looks through all that a terminal has printed, the newest screenful first, as the service holds the scrollback. Of a
 * program that scrolls its own screen, there is only that screen.
 */
export async function* lookThrough(view: TerminalView): AsyncGenerator<Screenful, void> {
  let frame = await view.lookAt(ALL_ROWS)
  let seenFrom = firstRowOf(frame) + BigInt(frame.grid.rows)
  for (;;) {
    const firstRow = firstRowOf(frame)
    const rows = BigInt(frame.grid.rows)
    // Somebody may have scrolled the view meanwhile. The next look makes up for that.
    if (firstRow + rows >= seenFrom) {
      yield { frame, seenFrom }
      if (firstRow < seenFrom) seenFrom = firstRow
      if (isApplicationMode(frame.grid) || frame.offsetFromBottom === frame.maximumOffsetFromBottom) return
    }
    frame = await view.lookAt(Number(seenFrom - rows - firstRow))
  }
}
