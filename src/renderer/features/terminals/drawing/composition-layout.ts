import { type Cell, DEFAULT_CELL_STYLE, graphemeCells, rowCells } from '../../../../domain/terminals/cells'
import type { TerminalGrid, TerminalRow, TerminalRun, TerminalStyle } from '../../../../domain/terminals/grid'
import { STYLE_FLAGS } from '../../../../domain/terminals/style-flags'
import type { CellPoint } from '../cell-point'
import { lastRowOfLine } from '../logical-line'

/** Text that is shown at the cursor but is not in the grid yet. Offsets count its UTF-16 units. */
export interface TerminalComposition {
  text: string
  selectionStart: number
  selectionEnd: number
  formats: readonly CompositionFormat[]
  /** Where the text is inserted, if not at the cursor. */
  anchor?: CellPoint
  /** How many cells before the text are removed. */
  eraseBefore?: number
  /** How much of the text comes before what the input method composes. */
  predictedLength?: number
}

/** How the input method wants a part of its text marked. */
export interface CompositionFormat {
  rangeStart: number
  rangeEnd: number
  underlineStyle: string
  underlineThickness: string
}

/**
 * A grid with a composition laid into the cursor's line, whose rest makes room. Only that line's rows differ from
 * the grid's. The maps hold cell indexes: a cell's row times the columns, plus its column.
 */
export interface CompositionLayout {
  columns: number
  lines: TerminalRow[]
  /** All of the text. Glyphs for which the line has too few rows lie outside them. */
  glyphs: CompositionGlyph[]
  caret: CellPoint
  startRow: number
  endRow: number
  sourceToDisplay: ReadonlyMap<number, number>
  displayToSource: ReadonlyMap<number, number>
}

export interface CompositionGlyph extends CellPoint {
  columns: number
  start: number
  end: number
}

export function layoutTerminalComposition(
  grid: TerminalGrid,
  composition: TerminalComposition,
): CompositionLayout | undefined {
  const { columns } = grid
  const { anchor, eraseBefore = 0 } = composition
  const point = anchor ? { ...anchor, pendingWrap: false } : grid.cursor
  if (!point || (composition.text === '' && eraseBefore === 0) || columns < 1) return undefined

  const startRow = point.row
  const endRow = lastRowOfLine(grid, startRow)
  const source = lineCells(grid, startRow, endRow)
  const sourceAt = (index: number) => source.find(cell => index < cell.index + cell.columns)
  const pointIndex = startRow * columns + point.column
  const insertion = point.pendingWrap ? (startRow + 1) * columns : (sourceAt(pointIndex)?.index ?? pointIndex)
  const eraseStart = Math.max(startRow * columns, insertion - eraseBefore)
  const fillerStyle = source.at(-1)?.style ?? DEFAULT_CELL_STYLE

  // Blanks at the end of the line give way to the text; everything else moves on, into the next row if need be.
  const givesWayFrom = Math.max(eraseStart, endRow * columns)
  const lastMoving = source.findLastIndex(cell => cell.text !== ' ' || cell.index < givesWayFrom)
  const moving = source.slice(0, lastMoving + 1)
  const givingWay = source.slice(lastMoving + 1).filter(cell => cell.index >= insertion)

  const flow = new CellFlow(columns, startRow)
  for (const cell of moving) if (cell.index < eraseStart) flow.append(cell, cell.index)
  const erased = flow.end
  const style = onBackgroundOf(sourceAt(insertion)?.style ?? fillerStyle)
  const glyphs: CompositionGlyph[] = []
  let start = 0
  for (const { text, columns: width } of graphemeCells(composition.text)) {
    const place = flow.append({ text, columns: width, style })
    glyphs.push({ ...place, columns: width, start, end: start + text.length })
    start += text.length
  }
  for (const cell of moving) if (cell.index >= insertion) flow.append(cell, cell.index)
  while (flow.end.column < columns) {
    const blankStyle = sourceAt(flow.end.row * columns + flow.end.column)?.style ?? fillerStyle
    flow.append({ text: ' ', columns: 1, style: blankStyle }, givingWay.shift()?.index)
  }

  const caret = caretPlace(glyphs, composition.selectionEnd) ?? erased
  // A text longer than the line's rows shows those around the caret.
  const hiddenRows = Math.max(0, caret.row - endRow)
  const lines = Array.from({ length: grid.rows }, (_, row): TerminalRow => {
    const line = grid.lines[row] ?? { wrapped: false, runs: [] }
    if (row < startRow || row > endRow) return line
    return { wrapped: line.wrapped, runs: runsOf(flow.cells.filter(cell => cell.row === row + hiddenRows)) }
  })
  const sourceToDisplay = new Map<number, number>()
  const displayToSource = new Map<number, number>()
  for (const cell of flow.cells) {
    const row = cell.row - hiddenRows
    if (row < startRow || row > endRow) continue
    for (let offset = 0; offset < cell.columns; offset++) {
      const display = row * columns + cell.column + offset
      if (cell.source === undefined) {
        displayToSource.set(display, eraseStart)
      } else {
        displayToSource.set(display, cell.source + offset)
        sourceToDisplay.set(cell.source + offset, display)
      }
    }
  }
  return {
    columns,
    lines,
    glyphs: glyphs.map(glyph => ({ ...glyph, row: glyph.row - hiddenRows })),
    caret: { ...caret, row: caret.row - hiddenRows },
    startRow,
    endRow,
    sourceToDisplay,
    displayToSource,
  }
}

interface SourceCell extends Cell {
  index: number
}

function lineCells(grid: TerminalGrid, startRow: number, endRow: number): SourceCell[] {
  const cells: SourceCell[] = []
  for (let row = startRow; row <= endRow; row++) {
    let index = row * grid.columns
    for (const cell of rowCells(grid, row)) {
      cells.push({ ...cell, index })
      index += cell.columns
    }
  }
  return cells
}

interface PlacedCell extends Cell, CellPoint {
  /** Where the cell stands in the grid; composed text has no such place. */
  source: number | undefined
}

/** Places cells one behind the other and goes on in the next row when one does not fit. */
class CellFlow {
  readonly cells: PlacedCell[] = []
  readonly #columns: number
  #row: number
  #column = 0

  constructor(columns: number, startRow: number) {
    this.#columns = columns
    this.#row = startRow
  }

  get end(): CellPoint {
    return { row: this.#row, column: this.#column }
  }

  append(cell: Cell, source?: number): CellPoint {
    if (this.#column > 0 && this.#column + cell.columns > this.#columns) {
      this.#row++
      this.#column = 0
    }
    const place = this.end
    this.cells.push({ ...cell, ...place, source })
    this.#column += cell.columns
    return place
  }
}

function caretPlace(glyphs: readonly CompositionGlyph[], selectionEnd: number): CellPoint | undefined {
  const next = glyphs.find(glyph => glyph.start >= selectionEnd)
  if (next) return { row: next.row, column: next.column }
  const last = glyphs.at(-1)
  return last && { row: last.row, column: last.column + last.columns }
}

function onBackgroundOf(style: TerminalStyle): TerminalStyle {
  const isInverse = (style.flags & STYLE_FLAGS.inverse) !== 0
  return {
    ...DEFAULT_CELL_STYLE,
    background: isInverse ? style.foreground : style.background,
    backgroundDefault: isInverse ? style.foregroundDefault : style.backgroundDefault,
  }
}

function runsOf(cells: readonly PlacedCell[]): TerminalRun[] {
  const runs: TerminalRun[] = []
  let end = -1
  for (const { column, columns, text, style } of cells) {
    const run = runs.at(-1)
    if (run && run.style === style && column === end) run.text += text
    else runs.push({ column, text, style })
    end = column + columns
  }
  return runs
}
