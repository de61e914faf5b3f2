/*
 * Drives a TerminalView through a real TerminalFramePresenter while the test decides when each
 * request is answered and when an animation frame runs. Changes go in through receive, pictures
 * come out in drawn, open requests wait in asked, and reported failures land in errors. Each test
 * begins with a picture already shown and these lists empty, so what it counts afterwards is its
 * own doing. The view takes up answers in promise callbacks, so a test lets them settle before it
 * looks at the effect or animates.
 */
import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import type { TerminalFrameEvent } from '../../../../domain/service/service-event'
import type { TerminalGrid, TerminalRow, TerminalSnapshot } from '../../../../domain/terminals/grid'
import type { TerminalFrame } from './terminal-frame'
import { TerminalFramePresenter } from './terminal-frame-presenter'
import { TerminalView } from './terminal-view'

const line = (text: string): TerminalRow => ({
  wrapped: false,
  runs: [{ column: 0, text, style: {} as never }],
})
const textOf = (grid: TerminalGrid) => grid.lines.map(({ runs }) => runs[0]?.text ?? '')

function snapshot(sequence: number, texts: readonly string[], offset = 0): TerminalSnapshot {
  // The cursor is set here and left out in change(), so a test can tell which of the two a grid
  // was taken from.
  const grid = { columns: 80, rows: texts.length, lines: texts.map(line), cursor: { row: 0 } }
  return {
    terminalId: 'first',
    outputSequence: String(sequence),
    grid: grid as unknown as TerminalGrid,
    offsetFromBottom: String(offset),
    maximumOffsetFromBottom: '9000000000',
    discardedRows: '0',
  } as TerminalSnapshot
}

/**
 * Patches are keyed by row, so { 1: 'B' } replaces the second row. Keys such as -1 and 1.5 become
 * numbers that name no row of the grid.
 */
function change(from: number, to: number, patches: Record<number, string>, rows = 3): TerminalFrameEvent {
  return {
    terminalId: 'first',
    baseOutputSequence: String(from),
    outputSequence: String(to),
    columns: 80,
    rows,
    rowPatches: Object.entries(patches).map(([row, text]) => ({ row: Number(row), line: line(text) })),
    offsetFromBottom: '0',
    maximumOffsetFromBottom: '0',
    discardedRows: '0',
  } as unknown as TerminalFrameEvent
}

/** A view whose animation frames and answers come when the test says so. */
function startView() {
  const drawn: TerminalFrame[] = []
  const errors: string[] = []
  const asked: {
    rows?: number
    answer(snapshot: TerminalSnapshot | null): void
    fail(reason: string): void
  }[] = []
  let nextFrame: FrameRequestCallback | undefined
  const presenter = new TerminalFramePresenter(frame => drawn.push(frame), {
    document: { hidden: true } as Document,
    requestAnimationFrame: callback => {
      // At most one animation frame may be waiting, however many pictures have come in since the
      // last one.
      expect(nextFrame).toBeUndefined()
      nextFrame = callback
      return 1
    },
    cancelAnimationFrame: () => {
      nextFrame = undefined
    },
  })
  // The promise stays open until the test calls answer or fail. A subscription is listed without
  // rows, which tells it from a move.
  const ask = (rows?: number) =>
    new Promise<never>((resolve, reject) =>
      asked.push({ rows, answer: resolve as never, fail: reason => reject(new Error(reason)) }),
    )
  const requests = { subscribeTerminal: () => ask(), scrollTerminal: (_: string, rows: number) => ask(rows) }
  const view = new TerminalView('pane', requests, presenter, error => errors.push((error as Error).message))
  const animate = () => {
    // The callback is taken out before it runs, so that it may ask for the next frame without
    // failing the check above.
    const callback = nextFrame
    nextFrame = undefined
    callback?.(0)
  }
  return { view, drawn, errors, asked, animate }
}

/**
 * A timer fires only after the waiting promise callbacks have run, including those that they queue
 * in turn.
 */
const settled = () => new Promise(resolve => setTimeout(resolve))

/**
 * The subscription is asked for before resubscribe first waits, so its entry can be popped at
 * once. The list of drawn pictures is emptied in place because the presenter's callback keeps
 * pushing to that same array.
 */
async function startViewAt(sequence: number, texts = ['a', 'b', 'c'], offset = 0) {
  const started = startView()
  started.view.resubscribe()
  started.asked.pop()!.answer(snapshot(sequence, texts, offset))
  await settled()
  started.animate()
  started.drawn.length = 0
  return started
}

describe('with sequence 10 shown', () => {
  // Without texts nothing may be drawn. A base of 10 fits even when the change leads to 12, while
  // a base of 9 does not, though it leads to 12 as well.
  const cases: [string, TerminalFrameEvent, { texts?: string[]; fetches: number }][] = [
    ['the next change is applied', change(10, 12, { 1: 'B' }), { texts: ['a', 'B', 'c'], fetches: 0 }],
    ['the later patch of a row wins', change(10, 11, { 2: 'C' }), { texts: ['a', 'b', 'C'], fetches: 0 }],
    ['an old change does nothing', change(8, 9, { 1: 'B' }), { fetches: 0 }],
    ['a change on another base is fetched', change(9, 12, { 1: 'B' }), { fetches: 1 }],
    ['a change of another size is fetched', change(10, 12, { 1: 'B' }, 4), { fetches: 1 }],
    ['a row above the grid is fetched', change(10, 12, { [-1]: 'B' }), { fetches: 1 }],
    ['a row below the grid is fetched', change(10, 12, { 1: 'B', 3: 'D' }), { fetches: 1 }],
    ['half a row is fetched', change(10, 12, { 1.5: 'B' }), { fetches: 1 }],
  ]

  test.each(cases)('%s', async (_, received, { texts, fetches }) => {
    const { view, drawn, asked, animate } = await startViewAt(10)
    view.receive(received)
    animate()
    expect(drawn.map(({ grid }) => textOf(grid))).toEqual(texts ? [texts] : [])
    expect(asked.length).toBe(fetches)
  })
})

test('of many changes between two animation frames only the newest picture is drawn', async () => {
  const { view, drawn, animate } = await startViewAt(10)
  // Each change builds on the one before, 10 to 11 to 12 to 13, so all of them must be applied
  // although none has been drawn yet.
  for (const sequence of [11, 12, 13]) view.receive(change(sequence - 1, sequence, { 0: `at ${sequence}` }))
  animate()
  expect(drawn.map(({ grid }) => textOf(grid)[0])).toEqual(['at 13'])
  expect(drawn[0]!.grid.cursor).toBeUndefined()
})

test('a moved view is drawn although its output is not new, but never an older output', async () => {
  const { view, drawn, asked, animate } = await startViewAt(10)
  view.scrollBy(-3)
  // A move is requested only in a promise callback, after the move before it has ended, so there
  // is nothing to answer until then.
  await settled()
  asked.pop()!.answer(snapshot(10, ['x', 'y', 'z'], 3))
  await settled()
  animate()
  view.scrollBy(3)
  await settled()
  // Sequence 9 is behind the 10 already shown, so this answer must not reach the screen although
  // it belongs to the latest move.
  asked.pop()!.answer(snapshot(9, ['old', 'old', 'old']))
  await settled()
  animate()
  expect(drawn.map(({ grid }) => textOf(grid)[0])).toEqual(['x'])
})

test('the next terminal of a pane is drawn even when the clock from which it counts was put back', async () => {
  const { view, drawn, asked, animate } = await startViewAt(10)
  // Sequence 5 would be old news for the first terminal, but the other terminalId makes the view
  // fetch. The answer is drawn although 5 is less than 10.
  view.receive({ ...change(4, 5, { 0: 'new' }), terminalId: 'next' })
  asked.pop()!.answer({ ...snapshot(5, ['new', 'b', 'c']), terminalId: 'next' })
  await settled()
  animate()
  expect(drawn.map(({ grid }) => textOf(grid)[0])).toEqual(['new'])
})

test('only the latest fetch shows its answer or reports its failure', async () => {
  // The offset of 5 matters: at offset 0, with no move under way, scrollToLatest would have
  // nothing to do and would ask for nothing.
  const { view, drawn, errors, asked, animate } = await startViewAt(10, ['a', 'b', 'c'], 5)
  view.resubscribe()
  const jump = view.scrollToLatest()
  expect(view.scrollToLatest()).toBe(jump)
  await settled()
  const [subscription, scroll] = asked
  expect(scroll!.rows).toBe(2147483647)
  scroll!.answer(snapshot(11, ['live', '', '']))
  // The jump began after this subscription and took its place, so the failure is dropped instead
  // of reported.
  subscription!.fail('late')
  await jump
  animate()
  expect(drawn.map(({ grid }) => textOf(grid)[0])).toEqual(['live'])
  expect(errors).toEqual([])

  view.resubscribe()
  // This fetch is the latest one, so its empty answer does become an error.
  asked.at(-1)!.answer(null)
  await settled()
  expect(errors).toEqual(['ENTITY_NOT_FOUND: terminal pane is stale'])
})

test('while the pane looks elsewhere it keeps its picture, and a failed look leads back to the live screen', async () => {
  const { view, drawn, asked, animate } = await startViewAt(10)
  const look = view.lookAt(-3)
  await settled()
  // The look is still under way, so the change is ignored and does not call the view back to the
  // live screen.
  view.receive(change(10, 11, { 0: 'x' }))
  asked.pop()!.answer(snapshot(12, ['x', 'y', 'z'], 3))
  expect(textOf((await look).grid)).toEqual(['x', 'y', 'z'])
  animate()
  expect(drawn).toEqual([])

  const failed = view.lookAt(-3)
  await settled()
  asked.pop()!.fail('lost')
  await expect(failed).rejects.toThrow('lost')
  // No move is open any more and the view is still away, so this change is not applied but sets
  // off the jump to the live screen.
  view.receive(change(12, 13, { 0: 'x' }))
  await settled()
  expect(asked[0]!.rows).toBe(2147483647)
  asked.pop()!.answer(snapshot(13, ['live', '', '']))
  await settled()
  animate()
  expect(drawn.map(({ grid }) => textOf(grid)[0])).toEqual(['live'])
})

test('a pane that has gone moves the view no more', async () => {
  const { view, errors, asked } = await startViewAt(10)
  // Only the first move is requested; the second waits for its end. Closing in between lets the
  // first finish with true, while the second fails before it asks the service and reports no
  // error.
  const moves = [view.scrollBy(-3), view.scrollBy(-3)]
  await settled()
  view.close()
  asked.pop()!.answer(snapshot(10, ['x', 'y', 'z'], 3))
  expect(await Promise.all(moves)).toEqual([true, false])
  expect(asked).toEqual([])
  expect(errors).toEqual([])
})

test('whatever is lost or late, the view ends up with the terminal’s picture', async () => {
  const step = fc.oneof(
    fc.record({ row: fc.nat(2), text: fc.string({ maxLength: 3 }), isLost: fc.boolean() }),
    fc.constant('answer' as const),
    fc.constant('animate' as const),
  )
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 40 }), async steps => {
      const { view, drawn, asked, animate } = await startViewAt(1)
      const texts = ['a', 'b', 'c']
      let sequence = 1
      const write = (row: number, text: string) => {
        // The arguments are evaluated from left to right, so at sequence 1 this gives a change
        // from 1 to 2.
        texts[row] = text
        return change(sequence, ++sequence, { [row]: text })
      }
      // The service reads its screen when it is asked; later changes may overtake the answer.
      const read: TerminalSnapshot[] = []
      const readScreen = () => {
        // The texts are copied, since later writes alter the array and an answer must show the
        // screen as it was when asked for.
        while (read.length < asked.length) read.push(snapshot(sequence, [...texts]))
      }
      const answer = async () => {
        // Both lists are shifted together, so that each request gets the screen that was read for
        // it.
        if (asked.length > 0) asked.shift()!.answer(read.shift()!)
        await settled()
      }
      for (const taken of steps) {
        if (taken === 'answer') await answer()
        else if (taken === 'animate') animate()
        else {
          const sent = write(taken.row, taken.text)
          // A lost change has still altered texts and sequence, so the next one to arrive has a
          // base that the view does not know.
          if (!taken.isLost) view.receive(sent)
        }
        readScreen()
      }
      // A loss shows only when a later change arrives, so the last one is never lost. An answer
      // may lead to another request, hence the loop until none is open.
      view.receive(write(0, 'end'))
      for (readScreen(); asked.length > 0; readScreen()) await answer()
      animate()
      expect(textOf(drawn.at(-1)!.grid)).toEqual(texts)
    }),
  )
})
