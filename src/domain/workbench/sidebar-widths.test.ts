/*
 * Pins how two sidebars share a window and how stored widths are read back.
 */
import { expect, test } from 'vitest'
import { clampRoundedNumber, effectiveSidebarWidths } from './sidebar-widths'

// At 900 px the left gets 900 - 240 - 320 = 340 and the right the remaining 240. At 600 px both
// stop at their minimum, though 180 + 240 + 320 exceeds the window.
test.each([
  [900, true, true, { leftWidth: 340, rightWidth: 240 }],
  [600, true, true, { leftWidth: 180, rightWidth: 240 }],
  [900, true, false, { leftWidth: 400, rightWidth: 400 }],
  [700, false, true, { leftWidth: 400, rightWidth: 380 }],
])('in a window of %i px sidebars of 400 px (%s, %s) get %o', (windowWidth, left, right, widths) => {
  const sidebar = (isOpen: boolean) => ({ isOpen, preferredWidth: 400 })
  expect(effectiveSidebarWidths(windowWidth, sidebar(left), sidebar(right))).toEqual(widths)
})

test('a stored width is rounded and kept within its bounds', () => {
  expect([300.6, 900, Number.NaN, '300'].map(value => clampRoundedNumber(value, 286, 180, 480))).toEqual([
    301, 480, 286, 286,
  ])
})
