/*
 * Checks the colours that `StyleColors` gives for real themes: contrast in the dark one, inverse
 * text, and panel edges in the light one.
 */
import { expect, test } from 'vitest'
import { DEFAULT_CELL_STYLE } from '../../../../domain/terminals/cells'
import { STYLE_FLAGS } from '../../../../domain/terminals/style-flags'
import { TERMINAL_THEMES } from '../../../../domain/terminals/terminal-themes'
import { StyleColors } from './style-colors'

const colors = new StyleColors(TERMINAL_THEMES.dark)

test.each([
  ['black on light grey', 0x000000, 0xd0d0d0, '#ffffff'],
  ['blue on white', 0x0000ff, 0xffffff, '#6666ff'],
  ['black on a yellow that stays bright', 0x000000, 0xffff10, '#000000'],
  ['dim on dark', 0x444444, 0x262626, '#444444'],
])('the dark theme keeps %s as readable as it was meant', (_, foreground, background, text) => {
  // Both defaults are off, else the theme's own colours would replace the given ones.
  const style = {
    ...DEFAULT_CELL_STYLE,
    foreground,
    background,
    foregroundDefault: false,
    backgroundDefault: false,
  }
  expect(colors.text(style)).toBe(text)
  // Inverse cells are filled with the adjusted foreground, so the fill must equal the letters of
  // the same style when it is not inverse.
  expect(colors.behindText({ ...style, flags: STYLE_FLAGS.inverse })).toBe(text)
})

test('the underline of inverse text has the colour of its letters', () => {
  expect(colors.underline({ ...DEFAULT_CELL_STYLE, flags: STYLE_FLAGS.inverse })).toBe(
    TERMINAL_THEMES.dark.background,
  )
})

test('the light theme draws the edge of a pale panel like the panel, and pale letters dark', () => {
  const light = new StyleColors(TERMINAL_THEMES.light)
  const style = { ...DEFAULT_CELL_STYLE, foreground: 0xe4e4e4, foregroundDefault: false }
  // Forty equal half blocks count as padding and keep their colour. The mixed row below does not,
  // so it must come out dark, with a red part under 0x50.
  expect(light.ofRun({ text: '▄'.repeat(40), style })).toBe('#e4e4e4')
  expect(light.ofRun({ text: '▀▀▀▀ █▀▀▀', style })).toMatch(/^#[0-4]/)
})
