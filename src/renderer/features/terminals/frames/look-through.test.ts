/*
 * Runs `lookThrough` on a real `TerminalView` over a made-up terminal that keeps only its scroll
 * position, and counts the rows that come out. An exact count shows that no screenful was missed
 * or given twice.
 */
import { expect, test } from 'vitest'
import type { TerminalSnapshot } from '../../../../domain/terminals/grid'
import { lookThrough } from './look-through'
import type { TerminalFramePresenter } from './terminal-frame-presenter'
import { TerminalView } from './terminal-view'

const ROWS = 1000

/** Of a terminal that has printed so many rows. */
function viewOf(printed: number): TerminalView {
  const lowest = printed - ROWS
  let top = lowest
  const scrollTerminal = async (_: string, rows: number) => {
    // Gives way to other code before each scroll, so that two walks over the one shared `top`
    // could get mixed up.
    await new Promise(resolve => setTimeout(resolve))
    top = Math.min(Math.max(top + rows, 0), lowest)
    return {
      outputSequence: '1',
      offsetFromBottom: `${lowest - top}`,
      maximumOffsetFromBottom: `${lowest}`,
      discardedRows: '0',
      grid: { rows: ROWS, input: { wheelRouting: 'TERMINAL_WHEEL_ROUTING_HOST_SCROLL' } },
    } as TerminalSnapshot
  }
  const requests = { scrollTerminal, subscribeTerminal: async () => null }
  return new TerminalView('pane', requests, {} as TerminalFramePresenter, () => {})
}

async function rowsSeen(view: TerminalView): Promise<number> {
  let rows = 0
  for await (const { frame } of lookThrough(view)) rows += frame.grid.rows
  return rows
}

test('two who look through a terminal at one time both see all of it', async () => {
  const view = viewOf(9000)
  expect(await Promise.all([rowsSeen(view), rowsSeen(view)])).toEqual([9000, 9000])
})

test('a scrollback that has no end is left some time, and a real one never before its end', async () => {
  // So many rows would never be walked to the end, so the walk has to stop by its own limit. The
  // second terminal has 101 screenfuls and must give them all.
  expect(await rowsSeen(viewOf(10 ** 15))).toBeLessThan(10 ** 6)
  expect(await rowsSeen(viewOf(100_000 + ROWS))).toBe(100_000 + ROWS)
})
