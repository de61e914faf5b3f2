/*
 * Checks how a 200 by 100 menu is held inside its window.
 */
import { expect, test } from 'vitest'
import { contextMenuPosition } from './context-menu-position'

const menu = { width: 200, height: 100 }

// The second row meets both limits: 1000 - 8 - 200 = 792 and 600 - 8 - 100 = 492.
test.each([
  [
    { x: 300, y: 200 },
    { left: 300, top: 200 },
  ],
  [
    { x: 999, y: 590 },
    { left: 792, top: 492 },
  ],
  [
    { x: 0, y: 3 },
    { left: 8, top: 8 },
  ],
])('a menu opened at %j stands at %j', (pointer, position) => {
  expect(contextMenuPosition(pointer, menu, { width: 1000, height: 600 })).toEqual(position)
})

// The limit is negative here, 100 - 8 - 200 = -108, so the margin wins.
test('of a menu that is larger than the window the beginning is seen', () => {
  expect(contextMenuPosition({ x: 50, y: 50 }, menu, { width: 100, height: 50 })).toEqual({ left: 8, top: 8 })
})
