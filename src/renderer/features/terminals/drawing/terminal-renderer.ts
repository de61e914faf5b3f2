import type { AppPreferences } from '../../../../domain/preferences/app-preferences'
import type { TerminalCursor, TerminalGrid, TerminalRow } from '../../../../domain/terminals/grid'
import type { TerminalTheme } from '../../../../domain/terminals/terminal-themes'
import { CursorBlink } from '../../../kit/timing/cursor-blink'
import type { CellPoint } from '../cell-point'
import type { TerminalSelection } from '../selection/terminal-selection'
import { type GridSize, isSameSize } from '../sizing/grid-size'
import { adoptInverseCursor } from './adopt-inverse-cursor'
import { rowStackOn } from './canvas-row-stack'
import { type CellMetrics, measureCellMetrics, proposeGridSize, terminalFont } from './cell-metrics'
import { composedCells } from './composed-cells'
import {
  type CompositionGlyph,
  type CompositionLayout,
  layoutTerminalComposition,
  type TerminalComposition,
} from './composition-layout'
import {
  type LinkInteraction,
  type LinkRange,
  type Overlays,
  overlaySpans,
  type SearchHighlight,
} from './overlay-spans'
import { isSameTerminalRow, planRepaint } from './repaint-plan'
import { CARET_WIDTH, type RowMarks, RowPainter } from './row-painter'
import type { RowStack } from './row-stack'
import { watchPixelRatio } from './watch-pixel-ratio'

interface TerminalRendererOptions {
  preferences: AppPreferences
  theme: TerminalTheme
  /** Called when cells got another size by themselves, because the window came to another screen. */
  onMetricsChange(): void
  /** Called when the GPU was lost and is there again, for other canvases: Chromium shows this one no more. */
  onCanvasLost(): void
}

/** Where the text input's parts stand on the page. */
export interface CompositionBounds {
  control: DOMRect
  selection: DOMRect
  /** One for each UTF-16 unit of the text. */
  characters: DOMRect[]
}

/** Draws one terminal on a canvas: its grid, its cursor, and all that is marked on it. */
export class TerminalRenderer {
  readonly #canvas: HTMLCanvasElement
  readonly #raster: CanvasRenderingContext2D
  readonly #stack: RowStack
  readonly #blink = new CursorBlink(() => this.#schedule())
  readonly #stopListening: () => void
  #preferences: AppPreferences
  #theme: TerminalTheme
  #pixelRatio = 1
  #cell: CellMetrics = { width: 1, height: 1, baseline: 1 }
  #grid: TerminalGrid | undefined
  #overlays: Overlays = { searchHighlights: [], linkRanges: [] }
  #composition: TerminalComposition | undefined
  #layout: CompositionLayout | undefined
  #isFocused = true
  /** What the canvas shows, or nothing while all of it has to be painted anew. */
  #shown: ShownPicture | undefined
  #frame: number | undefined
  #isChanging = false
  #isCanvasLost = false

  constructor(canvas: HTMLCanvasElement, options: TerminalRendererOptions) {
    this.#canvas = canvas
    this.#preferences = options.preferences
    this.#theme = options.theme
    const { width, height } = this.#room()
    this.#stack = rowStackOn(canvas, Math.ceil(width), Math.ceil(height))
    // Painted rows are read back for the GPU, which is far cheaper from memory.
    const raster = document
      .createElement('canvas')
      .getContext('2d', { alpha: false, willReadFrequently: true })
    if (!raster) throw new Error('Canvas text rasterization is unavailable.')
    this.#raster = raster
    this.refreshMetrics()
    this.#stopListening = this.#listen(options)
  }

  /** The height of a row in CSS pixels. */
  get rowHeight(): number {
    return this.#cell.height / this.#pixelRatio
  }

  /** True when the cells have got another size. */
  updateAppearance(preferences: AppPreferences, theme: TerminalTheme): boolean {
    this.#preferences = preferences
    this.#theme = theme
    return this.refreshMetrics()
  }

  /** Measures the cells again and repaints everything. True when they have got another size. */
  refreshMetrics(): boolean {
    const { width, height } = this.#cellSize()
    // The interface scale is a zoom of the page, which the device pixel ratio does not know of.
    this.#pixelRatio = devicePixelRatio * this.#preferences.appScale
    this.#cell = measureCellMetrics(this.#raster, this.#preferences, this.#pixelRatio)
    this.#repaint()
    const size = this.#cellSize()
    return Math.abs(size.width - width) > 0.01 || Math.abs(size.height - height) > 0.01
  }

  /** The size of the grid for which the canvas's surroundings have room. */
  proposeDimensions(): { columns: number; rows: number } | undefined {
    return proposeGridSize(this.#room(), this.#cell)
  }

  /** Paints anew what of a larger terminal the pane has room for. */
  fillRoom(): void {
    const { grid, columns, rows } = this.#shown ?? {}
    if (grid && (grid.columns !== columns || grid.rows !== rows)) this.#repaint()
  }

  /** The cell of the grid that is nearest to a point of the page. */
  pointAt(clientX: number, clientY: number): CellPoint {
    const { left, top } = this.#canvas.getBoundingClientRect()
    const { columns, rows } = this.#grid ?? { columns: 1, rows: 1 }
    const column = Math.floor(((clientX - left) * devicePixelRatio) / this.#cell.width)
    const row = Math.floor(((clientY - top) * devicePixelRatio) / this.#cell.height)
    const shown = { column: clamp(column, 0, columns - 1), row: clamp(row, 0, rows - 1) }
    const source = this.#layout?.displayToSource.get(shown.row * columns + shown.column)
    if (source === undefined) return shown
    return { column: source % columns, row: Math.min(Math.floor(source / columns), rows - 1) }
  }

  render(grid: TerminalGrid): void {
    this.#grid = adoptInverseCursor(grid)
    this.#layOut()
    this.#schedule()
  }

  setFocused(isFocused: boolean): void {
    this.#isFocused = isFocused
    this.#schedule()
  }

  setSelection(selection: TerminalSelection | undefined): void {
    this.#mark({ selection })
  }

  setSearchHighlights(searchHighlights: readonly SearchHighlight[]): void {
    this.#mark({ searchHighlights })
  }

  setLinkRanges(linkRanges: readonly LinkRange[]): void {
    this.#mark({ linkRanges })
  }

  setLinkInteraction(linkInteraction: LinkInteraction | undefined): void {
    this.#mark({ linkInteraction })
  }

  /** Shows what an input method composes, and tells it where. */
  setComposition(composition: TerminalComposition): CompositionBounds {
    this.#composition = composition
    const before = this.#layout
    this.#layOut()
    // Most keys compose nothing, and a frame without a change would hold up the one with the letter.
    if (before || this.#layout) this.#schedule()
    return this.#compositionBounds()
  }

  /** Where text is entered, in CSS pixels from the canvas's corner. */
  inputAnchor(): { left: number; top: number; height: number } | undefined {
    const place = this.#composedGlyphs()[0] ?? this.#layout?.caret ?? this.#grid?.cursor
    if (!place) return undefined
    const { width, height } = this.#cellSize()
    return { left: place.column * width, top: place.row * height, height }
  }

  /** Draws the outcome of several changes at once, not in the next animation frame. */
  drawAfter(change: () => void): void {
    this.#isChanging = true
    change()
    this.#isChanging = false
    this.flush()
  }

  /** Draws now what would be drawn in the next animation frame. */
  flush(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame)
    this.#frame = undefined
    this.#draw()
  }

  dispose(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame)
    // A late call must not draw: the canvas may have another renderer by then.
    this.#grid = undefined
    this.#blink.stop()
    this.#stopListening()
  }

  #listen({ onMetricsChange, onCanvasLost }: TerminalRendererOptions): () => void {
    const stopWatching = watchPixelRatio(() => {
      if (this.refreshMetrics()) onMetricsChange()
    })
    // Only a context whose loss was handled comes back.
    const onLost = (event: Event) => {
      event.preventDefault()
      this.#isCanvasLost = true
    }
    this.#canvas.addEventListener('webglcontextlost', onLost)
    this.#canvas.addEventListener('webglcontextrestored', onCanvasLost)
    return () => {
      stopWatching()
      this.#canvas.removeEventListener('webglcontextlost', onLost)
      this.#canvas.removeEventListener('webglcontextrestored', onCanvasLost)
    }
  }

  #mark(overlays: Partial<Overlays>): void {
    this.#overlays = { ...this.#overlays, ...overlays }
    this.#schedule()
  }

  #layOut(): void {
    this.#layout = this.#grid && this.#composition && layoutTerminalComposition(this.#grid, this.#composition)
  }

  #repaint(): void {
    this.#shown = undefined
    this.#schedule()
  }

  #schedule(): void {
    // Even a request that is taken back costs the window a frame.
    if (!this.#isChanging) this.#frame ??= requestAnimationFrame(() => this.flush())
  }

  #draw(): void {
    const grid = this.#grid
    if (!grid || this.#isCanvasLost) return
    this.#updateBlink(grid)
    const last = isSameSize(this.#shown?.grid, grid) ? this.#shown : undefined
    const { columns, rows } = last ?? this.#visiblePart(grid)
    const lines = this.#layout?.lines ?? grid.lines
    const marks = this.#rowMarks(grid)
    const markKeys = new Map(Array.from(marks, ([row, mark]) => [row, JSON.stringify(mark)]))
    const plan = planRepaint(
      rows,
      (lastRow, nextRow) =>
        last !== undefined &&
        last.markKeys.get(lastRow) === markKeys.get(nextRow) &&
        isSameTerminalRow(last.lines[lastRow], lines[nextRow]),
    )
    const painter = last?.painter ?? this.#createPainter(columns, rows)
    this.#shown = { painter, grid, columns, rows, lines, markKeys }
    if (plan.rows.length === 0) return
    this.#stack.shift(plan.shift)
    for (const row of plan.rows) {
      painter.paint(lines[row], marks.get(row))
      this.#stack.setRow(row, this.#raster.canvas)
    }
    this.#stack.show()
  }

  /**
   * What the pane has room for. A machine can claim a hundred terminals as large as the window, or one that no canvas
   * holds, which would stay black for whichever terminal gets it next.
   */
  #visiblePart({ columns, rows }: TerminalGrid): GridSize {
    const { width, height } = this.#room()
    return {
      columns: Math.min(columns, Math.ceil(width / this.#cell.width) + 1),
      rows: Math.min(rows, Math.ceil(height / this.#cell.height) + 1),
    }
  }

  #createPainter(columns: number, rows: number): RowPainter {
    const painter = new RowPainter(this.#raster, {
      font: terminalFont(this.#preferences, this.#pixelRatio),
      theme: this.#theme,
      cell: this.#cell,
      pixelRatio: this.#pixelRatio,
      columns,
    })
    const { width, height } = this.#raster.canvas
    // The window gets pictures later than sizes, and would squeeze the last one into a canvas of another size. So this
    // begins with the pane's size, never shrinks, and shows of itself what is painted.
    const room = this.#room()
    this.#stack.reserve(Math.ceil(room.width), Math.ceil(room.height))
    this.#stack.resize(width, height, rows)
    const canvas = this.#canvas
    const hidden = `${canvas.width - width}px ${canvas.height - height * rows}px`
    canvas.style.setProperty('object-view-box', `inset(0 ${hidden} 0)`)
    // Exactly as many device pixels as are painted, else they would be blurred.
    canvas.style.width = `${width / this.#pixelRatio}px`
    canvas.style.height = `${(height * rows) / this.#pixelRatio}px`
    return painter
  }

  #rowMarks(grid: TerminalGrid): Map<number, RowMarks> {
    const marks = new Map<number, RowMarks>()
    const add = (row: number, mark: RowMarks) => marks.set(row, { ...marks.get(row), ...mark })
    for (const [row, spans] of overlaySpans(this.#overlays, grid, this.#layout)) add(row, { spans })
    if (this.#layout && this.#composition) {
      for (let row = this.#layout.startRow; row <= this.#layout.endRow; row++) {
        add(row, { composition: composedCells(this.#composition, this.#layout, row) })
      }
    } else if (grid.cursor && this.#isCursorShown(grid, grid.cursor)) {
      const { column, row, style } = grid.cursor
      add(row, { cursor: { column, style: this.#isFocused ? style : 'TERMINAL_CURSOR_STYLE_HOLLOW_BLOCK' } })
    }
    return marks
  }

  #isCursorShown({ columns }: TerminalGrid, { visible, column }: TerminalCursor): boolean {
    return visible && column < columns && (this.#blink.isVisible || !this.#isFocused)
  }

  #updateBlink({ cursor }: TerminalGrid): void {
    if (this.#isFocused && cursor?.visible && cursor.blinking) this.#blink.start()
    else this.#blink.stop()
  }

  #compositionBounds(): CompositionBounds {
    const control = this.#canvas.getBoundingClientRect()
    const width = this.#cell.width / devicePixelRatio
    const height = this.#cell.height / devicePixelRatio
    const caretWidth = CARET_WIDTH * this.#preferences.appScale
    const bounds = (left: number, row: number, boundsWidth: number) =>
      new DOMRect(control.left + left, control.top + row * height, boundsWidth, height)
    const caret = this.#layout?.caret ?? this.#grid?.cursor ?? { column: 0, row: 0 }
    const lastCaret = (this.#grid?.columns ?? 1) * width - caretWidth
    return {
      control,
      selection: bounds(Math.min(caret.column * width, lastCaret), caret.row, caretWidth),
      characters: this.#composedGlyphs().flatMap(({ column, row, columns, start, end }) =>
        Array.from({ length: end - start }, () => bounds(column * width, row, columns * width)),
      ),
    }
  }

  /** The letters that the input method knows of. */
  #composedGlyphs(): CompositionGlyph[] {
    const predictedLength = this.#composition?.predictedLength ?? 0
    return (this.#layout?.glyphs ?? []).filter(({ start }) => start >= predictedLength)
  }

  /** What the canvas's surroundings measure, in device pixels. */
  #room(): { width: number; height: number } {
    const { width, height } = (this.#canvas.parentElement ?? this.#canvas).getBoundingClientRect()
    return { width: width * devicePixelRatio, height: height * devicePixelRatio }
  }

  /** In CSS pixels. */
  #cellSize(): { width: number; height: number } {
    return { width: this.#cell.width / this.#pixelRatio, height: this.#cell.height / this.#pixelRatio }
  }
}

interface ShownPicture {
  painter: RowPainter
  grid: TerminalGrid
  /** How much of the grid is painted. */
  columns: number
  rows: number
  lines: readonly TerminalRow[]
  markKeys: ReadonlyMap<number, string>
}

function clamp(value: number, least: number, most: number): number {
  return Math.min(Math.max(value, least), most)
}
