import { glyphAtColumn, graphemeCells, textColumns } from '../../domain/terminals/cells'
import type { TerminalCursorStyle, TerminalRow, TerminalRun } from '../../domain/terminals/grid'
import { STYLE_FLAGS } from '../../domain/terminals/style-flags'
import type { TerminalTheme } from '../../domain/terminals/terminal-themes'
import type { CellMetrics } from './cell-metrics'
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

export interface ShownCursor {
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

export interface RowLook {
  /** Size and family, as in CSS. */
  font: string
  theme: TerminalTheme
  cell: CellMetrics
  pixelRatio: number
  columns: number
}

const PRINTABLE_ASCII = /^[\x20-\x7e]*$/
const CARET_WIDTH = 1.5

/**
 * Paints one row at a time, on a canvas that is one row high. Text stands where the font puts it; everything else
 * falls on whole device pixels, so that neighbours meet without a seam.
 */
export class RowPainter {
  readonly #context: CanvasRenderingContext2D
  readonly #look: RowLook
  readonly #colors: StyleColors
  /** By the two lowest style flags, bold and italic. */
  readonly #fonts: readonly string[]
  #font = ''

  constructor(context: CanvasRenderingContext2D, look: RowLook) {
    this.#context = context
    this.#look = look
    this.#colors = new StyleColors(look.theme)
    this.#fonts = ['400', '700', 'italic 400', 'italic 700'].map(variant => `${variant} ${look.font}`)
    const { columns, cell, pixelRatio } = look
    context.canvas.width = Math.max(1, Math.round(columns * cell.width * pixelRatio))
    context.canvas.height = Math.round(cell.height * pixelRatio)
    context.scale(pixelRatio, pixelRatio)
  }

  paint(line: TerminalRow | undefined, marks: RowMarks | undefined): void {
    const { theme, columns } = this.#look
    const runs = line?.runs ?? []
    this.#fillCells(0, columns, theme.background)
    for (const run of runs) {
      const color = this.#colors.behindText(run.style)
      if (color !== theme.background) this.#fillCells(run.column, endOf(run), color)
    }
    for (const glyph of marks?.composition?.glyphs ?? []) {
      if (glyph.isSelected)
        this.#fillCells(glyph.column, glyph.column + glyph.columns, theme.selectionBackground)
    }
    for (const run of runs) this.#paintText(run)
    for (const span of marks?.spans ?? []) this.#paintSpan(span)
    if (marks?.composition) this.#paintComposition(marks.composition)
    if (marks?.cursor) this.#paintCursor(marks.cursor, line)
  }

  #paintText(run: TerminalRun): void {
    const { text, style, column } = run
    const { flags, underline } = style
    const end = endOf(run)
    const lineColor = this.#colors.foreground(style)
    this.#context.globalAlpha = flags & STYLE_FLAGS.faint ? 0.5 : 1
    if (underline > 0) this.#paintUnderline(column, end, underline, this.#colors.underline(style))
    if (flags & STYLE_FLAGS.overline) this.#fillLine(column, end, 1, 1, lineColor)
    if (!(flags & STYLE_FLAGS.invisible)) this.#drawText(text, column, flags, this.#colors.text(style))
    if (flags & STYLE_FLAGS.strikethrough) {
      this.#fillLine(column, end, 0.55 * this.#look.cell.height - 0.5, 1, lineColor)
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
    if (PRINTABLE_ASCII.test(text)) {
      context.fillText(text, column * width, baseline)
      return
    }
    for (const cell of graphemeCells(text)) {
      if (cell.text === ' ') continue
      const left = (column + cell.column) * width
      // On whole pixels the browser draws each of the many wide characters once, and not for every part of a pixel.
      context.fillText(cell.text, cell.columns === 2 ? this.#snap(left) : left, baseline)
    }
  }

  #paintUnderline(start: number, end: number, underline: number, color: string): void {
    const { cell } = this.#look
    const top = cell.height - 2
    if (underline === 2) this.#fillLine(start, end, top - 2, 1, color)
    if (underline < 3 || underline > 5) {
      this.#fillLine(start, end, top, 1, color)
      return
    }
    const left = this.#snap(start * cell.width)
    const right = this.#snap(end * cell.width)
    this.#context.strokeStyle = color
    strokeUnderlinePattern(this.#context, underline, { left, right, y: this.#snap(top) + 0.5 }, cell)
  }

  #paintSpan({ kind, start, end }: OverlaySpan): void {
    const { theme, cell } = this.#look
    const { fill, line, thickness = 1 } = overlayLook(kind, theme)
    if (fill) this.#fillCells(start, end, fill)
    if (line) this.#fillLine(start, end, cell.height - 1.5 - thickness / 2, thickness, line)
  }

  #paintComposition({ glyphs, caretColumn }: ComposedCells): void {
    const { theme, cell, columns } = this.#look
    for (const { column, columns: width, underline } of glyphs) {
      if (underline === 'none') continue
      const thickness = underline === 'thick' ? 2 : 1
      if (underline === 'dotted') {
        for (let x = column * cell.width; x < (column + width) * cell.width; x += 3) {
          this.#fill(x, cell.height - 1, 1, 1, theme.foreground)
        }
      } else {
        this.#fillLine(column, column + width, cell.height - thickness, thickness, theme.foreground)
      }
    }
    if (caretColumn !== undefined) {
      const left = Math.min(caretColumn * cell.width, columns * cell.width - CARET_WIDTH)
      this.#fill(left, 0, CARET_WIDTH, cell.height, theme.cursor)
    }
  }

  #paintCursor({ column, style }: ShownCursor, line: TerminalRow | undefined): void {
    const { theme, cell } = this.#look
    const right = column + 1
    switch (style) {
      case 'TERMINAL_CURSOR_STYLE_BAR':
        this.#fill(column * cell.width, 0, CARET_WIDTH, cell.height, theme.cursor)
        break
      case 'TERMINAL_CURSOR_STYLE_UNDERLINE':
        this.#fillLine(column, right, cell.height - 2, 2, theme.cursor)
        break
      case 'TERMINAL_CURSOR_STYLE_HOLLOW_BLOCK':
        this.#fillLine(column, right, 0, 1, theme.cursor)
        this.#fillLine(column, right, cell.height - 1, 1, theme.cursor)
        this.#fill(column * cell.width, 0, 1, cell.height, theme.cursor)
        this.#fill(right * cell.width - 1, 0, 1, cell.height, theme.cursor)
        break
      case 'TERMINAL_CURSOR_STYLE_BLOCK':
        this.#fillCells(column, right, theme.cursor)
        if (line) this.#drawUnderCursor(column, line)
        break
    }
  }

  #drawUnderCursor(column: number, line: TerminalRow): void {
    const glyph = glyphAtColumn(line, column)
    if (!glyph) return
    const { theme, cell } = this.#look
    const left = this.#snap(column * cell.width)
    const context = this.#context
    context.save()
    context.beginPath()
    context.rect(left, 0, this.#snap((column + 1) * cell.width) - left, cell.height)
    context.clip()
    this.#drawText(glyph.text, glyph.column, glyph.flags, theme.cursorAccent)
    context.restore()
    // Restoring the context restored its font, too.
    this.#font = ''
  }

  #fillCells(start: number, end: number, color: string): void {
    const { cell } = this.#look
    const left = this.#snap(start * cell.width)
    this.#context.fillStyle = color
    this.#context.fillRect(left, 0, this.#snap(end * cell.width) - left, cell.height)
  }

  #fillLine(start: number, end: number, top: number, thickness: number, color: string): void {
    const { cell } = this.#look
    const left = this.#snap(start * cell.width)
    this.#fill(left, top, this.#snap(end * cell.width) - left, thickness, color)
  }

  #fill(left: number, top: number, width: number, height: number, color: string): void {
    const snappedWidth = Math.max(1 / this.#look.pixelRatio, this.#snap(width))
    const snappedHeight = Math.max(1 / this.#look.pixelRatio, this.#snap(height))
    this.#context.fillStyle = color
    this.#context.fillRect(this.#snap(left), this.#snap(top), snappedWidth, snappedHeight)
  }

  /** The nearest edge between device pixels. */
  #snap(position: number): number {
    return Math.round(position * this.#look.pixelRatio) / this.#look.pixelRatio
  }
}

function endOf({ column, text }: TerminalRun): number {
  return column + Math.max(1, PRINTABLE_ASCII.test(text) ? text.length : textColumns(text))
}
