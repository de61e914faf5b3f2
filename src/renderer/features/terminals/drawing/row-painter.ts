/*
 * Paints a terminal row, with its marks, composition and cursor, onto a small canvas that is used
 * again for each row. `paint` works from back to front, and its helpers turn columns into device
 * pixels through `#edge` and CSS sizes through `#pixels`. They share one drawing context, so any
 * state that a helper changes, such as opacity, clip or font, has to be put back or kept track of.
 * The caller must copy the picture before it paints the next row.
 */
import { glyphAtColumn, graphemeCells, textColumns } from '../../../../domain/terminals/cells'
import type { TerminalCursorStyle, TerminalRow, TerminalRun } from '../../../../domain/terminals/grid'
import { STYLE_FLAGS } from '../../../../domain/terminals/style-flags'
import type { TerminalTheme } from '../../../../domain/terminals/terminal-themes'
import { drawBoxCharacter } from './box-characters'
import type { CellMetrics } from './cell-metrics'
import { FittedGlyphs } from './fitted-glyphs'
import { overlayLook } from './overlay-look'
import type { OverlaySpan } from './overlay-spans'
import { StyleColors } from './style-colors'
import { strokeUnderlinePattern } from './underline-pattern'

/** What a row shows besides its text. */
export interface RowMarks {
  spans?: readonly OverlaySpan[]
  cursor?: ShownCursor
  composition?: ComposedCells
}

interface ShownCursor {
  column: number
  style: TerminalCursorStyle
}

/** The part of a composition that stands on one row. */
export interface ComposedCells {
  glyphs: readonly ComposedGlyph[]
  caretColumn?: number
}

export interface ComposedGlyph {
  column: number
  columns: number
  isSelected: boolean
  underline: 'none' | 'thin' | 'thick' | 'dotted'
}

interface RowLook {
  /** Size and family, as in CSS, with the size in device pixels. */
  font: string
  theme: TerminalTheme
  /**
   * In device pixels. The width may be a fraction, which is why columns go through `#edge`.
   */
  cell: CellMetrics
  pixelRatio: number
  columns: number
}

/** In CSS pixels. */
export const CARET_WIDTH = 1.5

const PRINTABLE_ASCII = /^[\x20-\x7e]*$/

/**
 * Paints one row at a time, on a canvas that is one row high. Letters stand where the font puts them; everything else
 * falls on whole device pixels, so that neighbours meet without a seam.
 */
export class RowPainter {
  readonly #context: CanvasRenderingContext2D
  readonly #look: RowLook
  readonly #colors: StyleColors
  readonly #glyphs: FittedGlyphs
  /** By the two lowest style flags, bold and italic. */
  readonly #fonts: readonly string[]
  /**
   * The font that `#drawText` set last, or empty when the context's font is not known.
   */
  #font = ''

  constructor(context: CanvasRenderingContext2D, look: RowLook) {
    this.#context = context
    this.#look = look
    this.#colors = new StyleColors(look.theme)
    this.#glyphs = new FittedGlyphs(context)
    // The order matters, because `#drawText` uses the flags as an index: 0 is plain, 1 bold, 2
    // italic and 3 both.
    this.#fonts = ['400', '700', 'italic 400', 'italic 700'].map(variant => `${variant} ${look.font}`)
    // Setting the size also resets the context's state, including its font. A painter that was
    // made earlier for the same context must not go on painting, as its `#font` would no longer
    // hold.
    context.canvas.width = Math.max(1, this.#edge(look.columns))
    context.canvas.height = look.cell.height
  }

  paint(line: TerminalRow | undefined, marks: RowMarks | undefined): void {
    const { theme, columns } = this.#look
    const runs = line?.runs ?? []
    // Covers what the row before left on the canvas.
    this.#fillCells(0, columns, theme.background)
    for (const run of runs) {
      const color = this.#colors.behindText(run.style)
      if (color !== theme.background) this.#fillCells(run.column, endOf(run), color)
    }
    for (const { isSelected, column, columns: width } of marks?.composition?.glyphs ?? []) {
      if (isSelected) this.#fillCells(column, column + width, theme.selectionBackground)
    }
    const spans = marks?.spans ?? []
    // Matches go below the text and all other spans above it. Within each group the order of the
    // list holds, so a later span covers an earlier one.
    for (const span of spans) if (isMatch(span)) this.#paintSpan(span)
    for (const run of runs) this.#paintText(run)
    for (const span of spans) if (!isMatch(span)) this.#paintSpan(span)
    if (marks?.composition) this.#paintComposition(marks.composition)
    // The cursor comes last, since a block hides its cell and then draws the letter again.
    if (marks?.cursor) this.#paintCursor(marks.cursor, line)
  }

  #paintText(run: TerminalRun): void {
    const { text, style, column } = run
    const { flags, underline } = style
    const { height } = this.#look.cell
    const end = endOf(run)
    const color = this.#colors.ofRun(run)
    // Holds for the lines of the run as well as for its letters. It has to be back at 1
    // afterwards, or the spans and the cursor would be faint too.
    this.#context.globalAlpha = flags & STYLE_FLAGS.faint ? 0.5 : 1
    // Underline and overline lie behind the letters, the strikethrough in front of them. Invisible
    // text keeps its lines.
    if (underline > 0) this.#paintUnderline(column, end, underline, this.#colors.underline(style))
    if (flags & STYLE_FLAGS.overline) this.#fillLine(column, end, this.#pixels(1), 1, color)
    if (!(flags & STYLE_FLAGS.invisible)) this.#drawText(text, column, flags, color)
    if (flags & STYLE_FLAGS.strikethrough) {
      this.#fillLine(column, end, Math.floor(0.55 * height), 1, color)
    }
    this.#context.globalAlpha = 1
  }

  #drawText(text: string, column: number, flags: number, color: string): void {
    const context = this.#context
    const { width, baseline } = this.#look.cell
    const font = this.#fonts[flags & (STYLE_FLAGS.bold | STYLE_FLAGS.italic)]!
    // Setting even the same font costs more than drawing a letter.
    if (font !== this.#font) {
      context.font = font
      this.#font = font
    }
    context.fillStyle = color
    // One call draws the whole run, and the font's own advances place its letters. Other text is
    // split, so that each grapheme starts at its own column whatever width its glyph has.
    if (PRINTABLE_ASCII.test(text)) {
      context.fillText(text, column * width, baseline)
      return
    }
    for (const cell of graphemeCells(text)) {
      if (cell.text !== ' ') this.#drawGrapheme(cell.text, column + cell.column, cell.columns)
    }
  }

  #drawGrapheme(text: string, column: number, columns: number): void {
    const { width, height, baseline } = this.#look.cell
    const left = this.#edge(column)
    // The box reaches from edge to edge, so its width can differ by a pixel: with cells 8.4 wide,
    // column 0 covers 0 to 8 and column 1 covers 8 to 17.
    const box = { left, width: this.#edge(column + 1) - left, height }
    if (columns === 1 && drawBoxCharacter(this.#context, text.charCodeAt(0), box)) return
    // On whole pixels the browser draws each of the many wide characters once, not for every part of a pixel.
    const start = columns === 2 ? left : column * width
    // Latin letters and ideographs fit, and are too many to be measured.
    const fits = text.length === 1 && (columns === 2 || text < '\u0250')
    if (fits) this.#context.fillText(text, start, baseline)
    else this.#glyphs.draw(text, this.#font, start, columns * width, baseline)
  }

  #paintUnderline(start: number, end: number, underline: number, color: string): void {
    const { cell, pixelRatio } = this.#look
    const top = cell.height - this.#pixels(2)
    // Values 3 to 5 are patterns that are stroked elsewhere. Any other value gets a straight line,
    // and 2 gets a second one above it.
    if (underline >= 3 && underline <= 5) {
      const left = this.#edge(start)
      this.#context.strokeStyle = color
      strokeUnderlinePattern(
        this.#context,
        underline,
        { left, right: this.#edge(end), top },
        cell,
        pixelRatio,
      )
      return
    }
    this.#fillLine(start, end, top, 1, color)
    // At a pixel ratio of 2 both lines are 2 pixels thick and start 4 and 8 pixels above the
    // bottom, which leaves a gap of 2.
    if (underline === 2) this.#fillLine(start, end, top - this.#pixels(2), 1, color)
  }

  #paintSpan({ kind, start, end }: OverlaySpan): void {
    const { theme, cell } = this.#look
    const { fill, line, thickness = 1 } = overlayLook(kind, theme)
    if (fill) this.#fillCells(start, end, fill)
    if (line) this.#fillLine(start, end, cell.height - this.#pixels(2), thickness, line)
  }

  #paintComposition({ glyphs, caretColumn }: ComposedCells): void {
    const { theme, cell, columns } = this.#look
    for (const { column, columns: width, underline } of glyphs) {
      const thickness = underline === 'thick' ? 2 : 1
      const top = cell.height - this.#pixels(thickness)
      if (underline === 'dotted') {
        const dot = this.#pixels(1)
        const end = this.#edge(column + width)
        // One dot, then a gap of two. At a pixel ratio of 2, dots start 0, 6 and 12 pixels from
        // the left edge.
        for (let left = this.#edge(column); left < end; left += 3 * dot) {
          this.#fill(left, top, dot, dot, theme.foreground)
        }
      } else if (underline !== 'none') {
        this.#fillLine(column, column + width, top, thickness, theme.foreground)
      }
    }
    if (caretColumn !== undefined) {
      // A caret behind the last column would stand outside the canvas. With 80 columns of 8 pixels
      // at ratio 1 it is 2 pixels wide and starts at 638, not at 640.
      const left = Math.min(this.#edge(caretColumn), this.#edge(columns) - this.#pixels(CARET_WIDTH))
      this.#fill(left, 0, this.#pixels(CARET_WIDTH), cell.height, theme.cursor)
    }
  }

  #paintCursor({ column, style }: ShownCursor, line: TerminalRow | undefined): void {
    const { theme, cell } = this.#look
    const left = this.#edge(column)
    const right = this.#edge(column + 1)
    const hairline = this.#pixels(1)
    switch (style) {
      case 'TERMINAL_CURSOR_STYLE_BAR':
        this.#fill(left, 0, this.#pixels(CARET_WIDTH), cell.height, theme.cursor)
        break
      case 'TERMINAL_CURSOR_STYLE_UNDERLINE':
        this.#fillLine(column, column + 1, cell.height - this.#pixels(2), 2, theme.cursor)
        break
      case 'TERMINAL_CURSOR_STYLE_HOLLOW_BLOCK':
        this.#fillLine(column, column + 1, 0, 1, theme.cursor)
        this.#fillLine(column, column + 1, cell.height - hairline, 1, theme.cursor)
        this.#fill(left, 0, hairline, cell.height, theme.cursor)
        this.#fill(right - hairline, 0, hairline, cell.height, theme.cursor)
        break
      case 'TERMINAL_CURSOR_STYLE_BLOCK':
        this.#fillCells(column, column + 1, theme.cursor)
        if (line) this.#drawUnderCursor(column, line)
        break
    }
  }

  #drawUnderCursor(column: number, line: TerminalRow): void {
    const glyph = glyphAtColumn(line, column)
    if (!glyph) return
    const left = this.#edge(column)
    // The glyph may start before this column or reach beyond it. The clip gives the accent colour
    // just to the part under the cursor, and `save` and `restore` take the clip away again.
    this.#context.save()
    this.#context.beginPath()
    this.#context.rect(left, 0, this.#edge(column + 1) - left, this.#look.cell.height)
    this.#context.clip()
    this.#drawText(glyph.text, glyph.column, glyph.flags, this.#look.theme.cursorAccent)
    this.#context.restore()
    // The context took its last font back as well.
    this.#font = ''
  }

  #fillCells(start: number, end: number, color: string): void {
    const left = this.#edge(start)
    // The width is the difference of two rounded edges, not a rounded width, so the next cell
    // starts exactly where this one ends.
    this.#fill(left, 0, this.#edge(end) - left, this.#look.cell.height, color)
  }

  /** The thickness is in CSS pixels. */
  #fillLine(start: number, end: number, top: number, thickness: number, color: string): void {
    const left = this.#edge(start)
    this.#fill(left, top, this.#edge(end) - left, this.#pixels(thickness), color)
  }

  #fill(left: number, top: number, width: number, height: number, color: string): void {
    this.#context.fillStyle = color
    this.#context.fillRect(left, top, width, height)
  }

  /** The whole device pixel at which a column starts. */
  #edge(column: number): number {
    return Math.round(column * this.#look.cell.width)
  }

  #pixels(cssPixels: number): number {
    // Never less than one device pixel, so that thin lines don't vanish at small ratios. At 1.25,
    // one CSS pixel becomes 1 and two become 3.
    return Math.max(1, Math.round(cssPixels * this.#look.pixelRatio))
  }
}

/** The strong colours of matches lie under the letters. */
function isMatch({ kind }: OverlaySpan): boolean {
  return kind === 'match' || kind === 'activeMatch'
}

/**
 * The column behind the run. A run without text still counts as one cell, so its background and
 * lines are painted.
 */
function endOf({ column, text }: TerminalRun): number {
  return column + Math.max(1, PRINTABLE_ASCII.test(text) ? text.length : textColumns(text))
}
