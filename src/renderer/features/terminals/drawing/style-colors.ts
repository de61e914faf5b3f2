/*
 * Turns the style of a run into the CSS colours of its letters, background and underline for one
 * theme. The public methods decide which side of the style plays which role, with inverse swapping
 * the two, and `#resolve` does the conversion and remembers it. The theme is fixed for the life of
 * an instance, so another theme needs a new one.
 */
import type { TerminalRun, TerminalStyle } from '../../../../domain/terminals/grid'
import { STYLE_FLAGS } from '../../../../domain/terminals/style-flags'
import {
  foregroundOnDarkened,
  isDarkenedBackground,
  readableTextColor,
  resolveTerminalColor,
} from '../../../../domain/terminals/terminal-colors'
import type { TerminalTheme } from '../../../../domain/terminals/terminal-themes'

const MOST_REMEMBERED = 4096
/**
 * The whole text must be one kind of half block, at least eight times; seven, or a mixture, is
 * ordinary text.
 */
const PANEL_EDGE = /^(▀{8,}|▄{8,})$/

/** The colours in which a theme shows styles. They are remembered, since a screen repeats few of them. */
export class StyleColors {
  readonly #theme: TerminalTheme
  /**
   * Kept apart by role, because the same value can give different colours as letters and as
   * background.
   */
  readonly #remembered = { foreground: new Map<number, string>(), background: new Map<number, string>() }

  constructor(theme: TerminalTheme) {
    this.#theme = theme
  }

  text(style: TerminalStyle): string {
    const color = style.flags & STYLE_FLAGS.inverse ? this.#background(style) : this.#foreground(style)
    // Contrast is judged against what is really painted behind the letters, so inverse is taken
    // into account on both sides.
    return readableTextColor(color, this.behindText(style), this.#theme)
  }

  /**
   * Agents pad their panels with rows of half blocks in the panel's colour. The light theme would make those as dark
   * as any pale text.
   */
  ofRun({ text, style }: Pick<TerminalRun, 'text' | 'style'>): string {
    const isPlain = !style.foregroundDefault && !(style.flags & STYLE_FLAGS.inverse)
    const isPadding = this.#theme.colorScheme === 'light' && isPlain && PANEL_EDGE.test(text)
    // Resolved as a background, the blocks get the same colour as a panel with that value.
    return isPadding ? this.#resolve(style.foreground, false, 'background') : this.text(style)
  }

  behindText(style: TerminalStyle): string {
    return style.flags & STYLE_FLAGS.inverse ? this.#foreground(style) : this.#background(style)
  }

  underline(style: TerminalStyle): string {
    if (style.underlineColor === undefined) return this.text(style)
    return this.#resolve(style.underlineColor, false, 'foreground')
  }

  #foreground(style: TerminalStyle): string {
    const color = this.#resolve(style.foreground, style.foregroundDefault, 'foreground')
    // Letters are adapted only where the theme darkened the background behind them; a default
    // background never counts as such.
    if (style.backgroundDefault || !isDarkenedBackground(style.background, this.#theme)) return color
    return foregroundOnDarkened(color, this.#background(style))
  }

  #background(style: TerminalStyle): string {
    return this.#resolve(style.background, style.backgroundDefault, 'background')
  }

  #resolve(value: number, isDefault: boolean, role: 'foreground' | 'background'): string {
    if (isDefault) return this.#theme[role]
    const remembered = this.#remembered[role]
    let color = remembered.get(value)
    if (color === undefined) {
      // A full map is emptied as a whole, which bounds its memory when a program prints ever new
      // colours.
      if (remembered.size >= MOST_REMEMBERED) remembered.clear()
      color = resolveTerminalColor(value, false, role, this.#theme)
      remembered.set(value, color)
    }
    return color
  }
}
