/*
 * Checks on which side of a select its list opens, and how far it may reach.
 */
import { expect, test } from 'vitest'
import { selectListPlace } from './select-list-place'

const trigger = (top: number, left = 100, width = 200) => ({ left, top, bottom: top + 28, width })

// In the second row 600 - 442 - 8 = 150 is under 180 and less than the 406 above, so bottom is 600
// - 414 + 5 = 191.
test.each([
  ['much room below', trigger(100), 600, { left: 100, top: 133, minWidth: 200, maxHeight: 320 }],
  ['150 px below, 400 above', trigger(414), 600, { left: 100, bottom: 191, minWidth: 200, maxHeight: 320 }],
  ['little room on both sides', trigger(60), 200, { left: 100, top: 93, minWidth: 200, maxHeight: 104 }],
  [
    'no room at the right',
    trigger(100, 950, 40),
    600,
    { left: 812, top: 133, minWidth: 180, maxHeight: 320 },
  ],
])('the list of a select with %s', (_case, box, height, place) => {
  expect(selectListPlace(box, { width: 1000, height })).toEqual(place)
})
