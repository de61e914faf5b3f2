import type { TerminalStyle } from '../../../domain/terminals/grid'
import { STYLE_FLAGS } from '../../../domain/terminals/style-flags'
import { ANSI_PALETTE_RGB } from '../../../domain/terminals/terminal-colors'
import {
  BACKGROUND_BITS,
  COLOR_IS_RGB,
  COLOR_MODE,
  FOREGROUND_BITS,
  UNDERLINE_STYLE_SHIFT,
} from './internals'

export interface CellStyle extends TerminalStyle {
  hyperlink: string
}

/** In characters of the keys, which hold the targets of links. */
const MOST_KNOWN = 300_000

/** Equal cells get the same style object, so that whoever draws runs of cells compares objects. */
export class CellStyles {
  private readonly known = new Map<string, CellStyle>()
  private knownLength = 0
  private last = { foreground: 0, background: 0, extended: 0, hyperlink: '', style: styleOf(0, 0, 0, '') }

  /** The emulator's numbers for a cell, as described in `Internals`. */
  find(foreground: number, background: number, extended: number, hyperlink: string): CellStyle {
    const { last } = this
    if (
      last.foreground === foreground &&
      last.background === background &&
      last.extended === extended &&
      last.hyperlink === hyperlink
    ) {
      return last.style
    }
    const key = `${foreground} ${background} ${extended} ${hyperlink}`
    let style = this.known.get(key)
    if (!style) {
      style = styleOf(foreground, background, extended, hyperlink)
      if (this.knownLength >= MOST_KNOWN) {
        this.known.clear()
        this.knownLength = 0
      }
      this.knownLength += key.length
      this.known.set(key, style)
    }
    this.last = { foreground, background, extended, hyperlink, style }
    return style
  }
}

function styleOf(foreground: number, background: number, extended: number, hyperlink: string): CellStyle {
  const hasUnderline = (foreground & FOREGROUND_BITS.underline) !== 0
  const style: CellStyle = {
    foreground: colorOf(foreground),
    background: colorOf(background),
    foregroundDefault: (foreground & COLOR_MODE) === 0,
    backgroundDefault: (background & COLOR_MODE) === 0,
    flags: flagsOf(foreground, background),
    underline: hasUnderline ? (extended >>> UNDERLINE_STYLE_SHIFT) & 7 || 1 : 0,
    hyperlink,
  }
  const underlineColor = extended & (COLOR_MODE | 0xffffff)
  // The emulator marks a colour that was reset by setting all bits.
  const hasColor = (underlineColor & COLOR_MODE) !== 0 && underlineColor !== (COLOR_MODE | 0xffffff)
  if (hasUnderline && hasColor) style.underlineColor = colorOf(underlineColor)
  return style
}

function flagsOf(foreground: number, background: number): number {
  return (
    (foreground & FOREGROUND_BITS.bold ? STYLE_FLAGS.bold : 0) |
    (background & BACKGROUND_BITS.italic ? STYLE_FLAGS.italic : 0) |
    (background & BACKGROUND_BITS.faint ? STYLE_FLAGS.faint : 0) |
    (foreground & FOREGROUND_BITS.strikethrough ? STYLE_FLAGS.strikethrough : 0) |
    (background & BACKGROUND_BITS.overline ? STYLE_FLAGS.overline : 0) |
    (foreground & FOREGROUND_BITS.inverse ? STYLE_FLAGS.inverse : 0) |
    (foreground & FOREGROUND_BITS.invisible ? STYLE_FLAGS.invisible : 0)
  )
}

function colorOf(value: number): number {
  const mode = value & COLOR_MODE
  if (mode === 0) return 0
  return mode === COLOR_IS_RGB ? value & 0xffffff : PALETTE[value & 0xff]!
}

const CUBE_LEVELS = [0, 0x5f, 0x87, 0xaf, 0xd7, 0xff]

/** The named colours, for which clients show the theme's own, then a cube of six levels each and 24 greys. */
const PALETTE = [
  ...ANSI_PALETTE_RGB.keys(),
  ...CUBE_LEVELS.flatMap(red =>
    CUBE_LEVELS.flatMap(green => CUBE_LEVELS.map(blue => (red << 16) | (green << 8) | blue)),
  ),
  ...Array.from({ length: 24 }, (_, step) => (8 + step * 10) * 0x10101),
]
