/*
 * Checks the colors, color scheme and cursor style that a page sends for a terminal, and builds a
 * new object from the known fields alone, so others are dropped.
 */
import type { TerminalAppearance } from '../../domain/terminals/terminal-requests'
import { isWholeNumber } from '../../domain/whole-number'
import { requireObject, requireOneOf } from '../hub/validators'

export function requireTerminalAppearance(value: unknown): TerminalAppearance {
  const { colorScheme, defaultCursorStyle, foreground, background, cursor } = requireObject(value)
  return {
    colorScheme: requireOneOf(colorScheme, ['light', 'dark'], 'Invalid terminal color scheme.'),
    defaultCursorStyle: requireOneOf(
      defaultCursorStyle,
      ['block', 'bar', 'underline'],
      'Invalid default terminal cursor style.',
    ),
    foreground: requireColor(foreground, 'foreground'),
    background: requireColor(background, 'background'),
    cursor: requireColor(cursor, 'cursor'),
  }
}

/**
 * A color is one number of at most 24 bits: 0xff8000 arrives as 16744448, not as text.
 */
function requireColor(value: unknown, name: string): number {
  if (!isWholeNumber(value, 0, 0xffffff)) throw new Error(`Invalid terminal ${name} color.`)
  return value
}
