/*
 * Checks when `placeInSight` leaves a window alone, shown by undefined, and where it moves it
 * otherwise.
 */
import { expect, test } from 'vitest'
import { type Area, placeInSight } from './display-areas'

const area = (x: number, y: number, width: number, height: number): Area => ({ x, y, width, height })
const large = [area(0, 0, 1440, 900), area(1440, 0, 1440, 900)]

// The first window shows 400 of its 700 rows, 400,000 of 700,000 units across both displays, which
// is above the default half. The third touches no display, so the first one takes it, at 1440 -
// 1000 = 440 and 900 - 700 = 200.
test.each([
  ['stays where the user left it', area(900, 500, 1000, 700), large, undefined],
  ['stays across both displays', area(100, 0, 2600, 900), large, undefined],
  ['comes back from a display that has gone', area(5000, 3000, 1000, 700), large, area(440, 200, 1000, 700)],
  [
    'becomes as small as its display',
    area(0, 0, 1440, 900),
    [area(0, 30, 1366, 738)],
    area(0, 30, 1366, 738),
  ],
  ['comes whole into sight where it has to', area(960, 0, 1440, 900), large.slice(0, 1), large[0], 1],
  ['fits a tiny display, too', area(0, 0, 1440, 900), [area(0, 0, 960, 540)], area(0, 0, 960, 540)],
])('a window %s', (_what, window, areas, place, least = undefined) => {
  const displays = areas.map(bounds => ({ bounds, workArea: bounds }))
  // An undefined `least` brings in the default of 0.5.
  expect(placeInSight(window, displays, least)).toEqual(place)
})
