/*
 * Checks which tabs `withoutOldestClosed` keeps when there are too many or their texts grow too
 * long, and that it returns undefined when the open ones alone are too much.
 */
import { expect, test } from 'vitest'
import { withoutOldestClosed } from './closed-sessions'

const LONG = 'x'.repeat(12_000_000)
const address = { url: 'https://example.org/', title: 'Example' }
const closed = { ...address, closed: true, reviewStateJson: '{}' }
const closedWithReview = { ...closed, reviewStateJson: LONG }
const open = { ...address, closed: false, reviewStateJson: LONG }
const program = { ...closed, url: `https://example.org/#${'x'.repeat(100_000)}` }

// Five long reviews, 60 million characters, still pass, and six do not. So one open tab leaves
// room for four closed ones with reviews.
test.each([
  ['two hundred closed tabs stay', Array(201).fill(closed), 200],
  ['old reviews make room for new ones', [open, ...Array(6).fill(closedWithReview)], 5],
  ['old tabs with endless addresses make room for new ones', [open, ...Array(20).fill(program)], 11],
  ['open tabs with such stay', Array(20).fill({ ...program, closed: false }), 20],
  ['but not without end', Array(70).fill({ ...program, closed: false }), undefined],
  ['open tabs always stay', [...Array(5).fill(open), closedWithReview, closed], 6],
  ['nothing helps when they alone are too long', [...Array(6).fill(open), closed], undefined],
])('%s', (_, sessions: (typeof open)[], count) => {
  // The index as id tells equal copies apart, so the checks below notice which ones went.
  const own = sessions.map((session, id) => ({ ...session, id }))
  const kept = withoutOldestClosed(own)
  expect(kept?.length).toBe(count)
  // `kept &&` makes the expected value undefined, too, where nothing is returned.
  expect(kept?.filter(({ closed }) => !closed)).toEqual(kept && own.filter(({ closed }) => !closed))
  expect(kept?.at(-1)).toEqual(kept && own.at(-1))
})
