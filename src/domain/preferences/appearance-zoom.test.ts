/*
 * Checks zoom steps, the reset with 0 and the stop at the ends of the option lists.
 */
import { expect, test } from 'vitest'
import { DEFAULT_APP_PREFERENCES } from './app-preferences'
import { appearanceZoomPreferences } from './appearance-zoom'

// Scale and font size move separately: at 1.25 the scale has reached its end while the size still
// goes from 13 to 14.
test.each([
  [[1, 13], 1, [1.05, 14]],
  [[1.25, 13], 1, [1.25, 14]],
  [[1.1, 15], 0, [1, 13]],
  [[0.85, 10], -1, [0.8, 10]],
] as const)('%j zoomed by %i is %j', ([appScale, terminalFontSize], direction, [scale, size]) => {
  const preferences = { ...DEFAULT_APP_PREFERENCES, appScale, terminalFontSize }
  expect(appearanceZoomPreferences(preferences, direction)).toEqual({
    ...DEFAULT_APP_PREFERENCES,
    appScale: scale,
    terminalFontSize: size,
  })
})

test.each([
  [1.25, 24, 1],
  [0.8, 10, -1],
  [1, 13, 0],
])(
  'scale %f with size %i cannot move by %i, and the record stays the same one',
  (appScale, terminalFontSize, direction) => {
    const preferences = { ...DEFAULT_APP_PREFERENCES, appScale, terminalFontSize }
    // toBe compares identity, so an equal copy would fail here.
    expect(appearanceZoomPreferences(preferences, direction)).toBe(preferences)
  },
)
