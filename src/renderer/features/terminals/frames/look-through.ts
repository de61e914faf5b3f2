import { SCROLLBACK_LINES } from '../../../../domain/machines/service-settings'
import { firstRowOf, isApplicationMode, type TerminalFrame } from './terminal-frame'
import { ALL_ROWS, type TerminalView } from './terminal-view'

export interface Screenful {
  frame: TerminalFrame
  /** From this row on, all has been seen that was there in the beginning. */
  seenFrom: bigint
}

/** A machine can claim a scrollback without end. A real one is half as long, and now and then a look misses. */
const MOST_ROWS = 2 * SCROLLBACK_LINES.most
/** What is typed meanwhile waits behind them. */
const LOOKS_AT_ONCE = 8

const lastWays = new WeakMap<TerminalView, Promise<void>>()

/**
 * Looks through all that a terminal has printed, the newest screenful first, as the service holds the scrollback. Of a
 * program that scrolls its own screen, there is only that screen. One way at a time: two would lead each other astray
 * for ever.
 */
export async function* lookThrough(view: TerminalView): AsyncGenerator<Screenful, void> {
  const earlier = lastWays.get(view)
  let end = () => {}
  lastWays.set(view, new Promise(resolve => (end = resolve)))
  try {
    await earlier
    yield* screenfuls(view)
  } finally {
    end()
  }
}

async function* screenfuls(view: TerminalView): AsyncGenerator<Screenful, void> {
  let frame = await view.lookAt(ALL_ROWS)
  const next: TerminalFrame[] = []
  let seenFrom = firstRowOf(frame) + BigInt(frame.grid.rows)
  for (let rowsLeft = MOST_ROWS; rowsLeft > 0; rowsLeft -= frame.grid.rows) {
    const firstRow = firstRowOf(frame)
    const rows = BigInt(frame.grid.rows)
    // Somebody may have scrolled the view meanwhile. The next look makes up for that.
    if (firstRow + rows >= seenFrom) {
      yield { frame, seenFrom }
      if (firstRow < seenFrom) seenFrom = firstRow
      if (isApplicationMode(frame.grid) || frame.offsetFromBottom === frame.maximumOffsetFromBottom) return
    }
    if (next.length === 0) {
      const above = Number(frame.maximumOffsetFromBottom - frame.offsetFromBottom) / frame.grid.rows
      const steps = Array(Math.min(Math.ceil(above), LOOKS_AT_ONCE)).fill(-frame.grid.rows)
      steps[0] = Number(seenFrom - rows - firstRow)
      next.push(...(await view.lookAlong(steps)))
    }
    frame = next.shift()!
  }
}
