import { expect, test } from 'vitest'
import { type Area, placeInSight } from './display-areas'

const area = (x: number, y: number, width: number, height: number): Area => ({ x, y, width, height })
const large = [area(0, 0, 1440, 900), area(1440, 0, 1440, 900)]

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
  ['stays as it is on a tiny display', area(0, 0, 1440, 900), [area(0, 0, 800, 600)], undefined],
])('a window %s', (_what, window, areas, place) => {
  const displays = areas.map(bounds => ({ bounds, workArea: bounds }))
  expect(placeInSight(window, displays, { width: 980, height: 640 })).toEqual(place)
})
