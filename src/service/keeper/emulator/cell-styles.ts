import type { TerminalStyle } from '../../../domain/terminals/grid'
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

const MOST_STYLES = 10_000

/** Equal cells get the same style object, so that whoever draws runs of cells compares objects. */
export class CellStyles {
  private readonly known = new Map<string, CellStyle>()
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
      if (this.known.size >= MOST_STYLES) this.known.clear()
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
    (foreground & FOREGROUND_BITS.bold ? 1 : 0) |
    (background & BACKGROUND_BITS.italic ? 2 : 0) |
    (background & BACKGROUND_BITS.faint ? 4 : 0) |
    (foreground & FOREGROUND_BITS.strikethrough ? 16 : 0) |
    (background & BACKGROUND_BITS.overline ? 32 : 0) |
    (foreground & FOREGROUND_BITS.inverse ? 64 : 0) |
    (foreground & FOREGROUND_BITS.invisible ? 128 : 0)
  )
}

function colorOf(value: number): number {
  const mode = value & COLOR_MODE
  if (mode === 0) return 0
  return mode === COLOR_IS_RGB ? value & 0xffffff : PALETTE[value & 0xff]!
}

/** Clients know the first sixteen by these values and show the theme's own colours for them. */
const NAMED_COLORS = [
  0x1d1f21, 0xcc6666, 0xb5bd68, 0xf0c674, 0x81a2be, 0xb294bb, 0x8abeb7, 0xc5c8c6, 0x666666, 0xd54e53,
  0xb9ca4a, 0xe7c547, 0x7aa6da, 0xc397d8, 0x70c0b1, 0xeaeaea,
]
const CUBE_LEVELS = [0, 0x5f, 0x87, 0xaf, 0xd7, 0xff]

/** After the named colours a cube of six levels each, then 24 greys. */
const PALETTE = [
  ...NAMED_COLORS,
  ...CUBE_LEVELS.flatMap(red =>
    CUBE_LEVELS.flatMap(green => CUBE_LEVELS.map(blue => (red << 16) | (green << 8) | blue)),
  ),
  ...Array.from({ length: 24 }, (_, step) => (8 + step * 10) * 0x10101),
]
