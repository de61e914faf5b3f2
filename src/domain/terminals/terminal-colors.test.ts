/*
 * Checks the colours against the real themes, so changing a theme's palette can change the
 * expected values here. The first table covers the adapting of a program's colours, the second the
 * choice of text colour once both colours are resolved.
 */
import { expect, test } from 'vitest'
import { readableTextColor, resolveTerminalColor } from './terminal-colors'
import { TERMINAL_THEMES } from './terminal-themes'

/**
 * `#202020` behind text has lightness 0.125, mirrored to 0.875. Half of the way to white, times
 * the excess of 0.75, brings it to 0.92, which is `#ebebeb`.
 */
const cases = [
  ['light', 'foreground', '#eaeaea', '#242426'],
  ['light', 'background', '#eaeaea', '#ffffff'],
  ['light', 'foreground', '#cc6666', '#b4232f'],
  ['light', 'foreground', '#c0c0c0', '#464a53'],
  ['light', 'foreground', '#404040', '#404040'],
  ['light', 'foreground', '#ff8080', '#b4232f'],
  ['light', 'foreground', '#80ff80', '#177245'],
  ['light', 'background', '#000000', '#ffffff'],
  ['light', 'background', '#202020', '#ebebeb'],
  ['light', 'background', '#1d1f21', '#343842'],
  ['dark', 'background', '#ffffff', '#090909'],
  ['dark', 'background', '#e0e0e0', '#1a1a1a'],
  ['dark', 'background', '#102030', '#102030'],
  ['dark', 'foreground', '#fffffe', '#fffffe'],
] as const

test.each(cases)('on the %s theme the %s %s becomes %s', (theme, role, value, expected) => {
  const rgb = Number.parseInt(value.slice(1), 16)
  expect(resolveTerminalColor(rgb, false, role, TERMINAL_THEMES[theme])).toBe(expected)
  // The default flag wins over whatever value comes with it.
  expect(resolveTerminalColor(rgb, true, role, TERMINAL_THEMES[theme])).toBe(TERMINAL_THEMES[theme][role])
})

const { light, dark } = TERMINAL_THEMES

// Text equal to its background stays hidden, and a yellow outside the palette leaves black text
// alone.
test.each([
  ['black on green', light, light.black, light.green, light.background],
  ['white on bright red', light, light.foreground, light.brightRed, light.background],
  ['black on white', light, light.black, light.white, light.black],
  ['black on a yellow of its own', light, light.black, '#ffff00', light.black],
  ['black hidden on black', light, light.black, light.black, light.black],
  ['black on green in the dark', dark, dark.black, dark.green, dark.black],
])('text stays readable: %s', (_, theme, text, behindText, expected) => {
  expect(readableTextColor(text, behindText, theme)).toBe(expected)
})
