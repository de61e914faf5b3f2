import { expect, test } from 'vitest'
import { withoutOldestClosed } from './closed-sessions'

const LONG = 'x'.repeat(12_000_000)
const closed = { closed: true, reviewStateJson: '{}' }
const closedWithReview = { closed: true, reviewStateJson: LONG }
const open = { closed: false, reviewStateJson: LONG }

test.each([
  ['two hundred closed tabs stay', Array(201).fill(closed), 200],
  ['old reviews make room for new ones', [open, ...Array(6).fill(closedWithReview)], 5],
  ['open tabs always stay', [...Array(5).fill(open), closedWithReview, closed], 6],
  ['nothing helps when they alone are too long', [...Array(6).fill(open), closed], undefined],
])('%s', (_, sessions: (typeof open)[], count) => {
  const own = sessions.map((session, id) => ({ ...session, id }))
  const kept = withoutOldestClosed(own)
  expect(kept?.length).toBe(count)
  expect(kept?.filter(({ closed }) => !closed)).toEqual(kept && own.filter(({ closed }) => !closed))
  expect(kept?.at(-1)).toEqual(kept && own.at(-1))
})
