import { graphemeCells, rowCells } from '../../../../domain/terminals/cells'
import type { TerminalGrid } from '../../../../domain/terminals/grid'
import { type CompositionLayout, layoutTerminalComposition } from '../drawing/composition-layout'
import { haveSameTexts, isSameRow, type ShownRow, shownRow } from './cursor-line'

/** What input changes at the cursor of a grid that does not show it yet. */
export interface PredictedEdit {
  text: string
  /** How many cells before the cursor are removed. */
  eraseBefore: number
  /** The rows from the cursor's to its line's end, as they look then. */
  rows: readonly ShownRow[]
  caretColumn: number
}

export const BACKSPACE = '\x7f'

/** Every password prompt that shows something shows these. */
const MASKS = /^[\s*•●]*$/

/**
 * Adds input to an earlier edit of the same grid. Undefined where the outcome is doubtful: at the end of a row, or
 * when something would be pushed out of view. Nothing left of `floor` is erased.
 */
export function predictEdit(
  grid: TerminalGrid,
  floor: number,
  input: string,
  earlier: Pick<PredictedEdit, 'text' | 'eraseBefore'> = { text: '', eraseBefore: 0 },
): PredictedEdit | undefined {
  const { cursor, columns } = grid
  if (!cursor || cursor.pendingWrap) return undefined
  const edit =
    input === BACKSPACE ? eraseOne(grid, floor, earlier) : { ...earlier, text: earlier.text + input }
  if (!edit) return undefined
  const { text, eraseBefore } = edit
  const caret = { selectionStart: text.length, selectionEnd: text.length }
  const layout = layoutTerminalComposition(grid, { text, eraseBefore, ...caret, formats: [] })
  if (!layout) return { ...edit, rows: [shownRow(grid, cursor.row)], caretColumn: cursor.column }
  const isCertain =
    layout.caret.row === cursor.row &&
    layout.caret.column < columns &&
    layout.glyphs.every(({ row }) => row === cursor.row) &&
    (layout.glyphs[0]?.column ?? cursor.column - eraseBefore) === cursor.column - eraseBefore &&
    keepsText(grid, layout, cursor.column - eraseBefore, cursor.column)
  if (!isCertain) return undefined
  const rows = Array.from({ length: layout.endRow - layout.startRow + 1 }, (_, row) =>
    shownRow({ columns, lines: layout.lines }, layout.startRow + row),
  )
  return { ...edit, rows, caretColumn: layout.caret.column }
}

/** Whether the terminal shows the edit now, also when its line has moved to another row. */
export function hasComeTrue(edit: PredictedEdit, grid: TerminalGrid): boolean {
  const { cursor } = grid
  const { rows, caretColumn } = edit
  if (!cursor || cursor.pendingWrap || cursor.column !== caretColumn) return false
  if (cursor.row + rows.length > grid.rows) return false
  return (
    rows.every((row, index) => isSameRow(row, shownRow(grid, cursor.row + index))) ||
    hasComeTrueUpToCursor(edit, shownRow(grid, cursor.row))
  )
}

export function hasVisibleText({ text }: PredictedEdit): boolean {
  return !MASKS.test(text)
}

/** Shells clear what they have suggested behind the cursor as soon as something else is typed. */
function hasComeTrueUpToCursor(edit: PredictedEdit, shown: ShownRow): boolean {
  const { rows, caretColumn, eraseBefore } = edit
  const [row] = rows
  return (
    rows.length === 1 &&
    eraseBefore === 0 &&
    hasVisibleText(edit) &&
    !row!.wrapped &&
    !shown.wrapped &&
    haveSameTexts(row!.texts.slice(0, caretColumn), shown.texts.slice(0, caretColumn)) &&
    shown.texts.slice(caretColumn).every(text => text === ' ')
  )
}

function eraseOne(
  grid: TerminalGrid,
  floor: number,
  { text, eraseBefore }: Pick<PredictedEdit, 'text' | 'eraseBefore'>,
) {
  const last = graphemeCells(text).at(-1)
  if (last) return { text: text.slice(0, -last.text.length), eraseBefore }
  const { column, row } = grid.cursor!
  let end = 0
  for (const { columns } of rowCells(grid, row)) {
    end += columns
    if (end === column - eraseBefore) {
      return end - columns < floor ? undefined : { text, eraseBefore: eraseBefore + columns }
    }
  }
  return undefined
}

/** Whether all that can be read on the line is still there, but for what is erased. */
function keepsText(
  grid: TerminalGrid,
  { startRow, endRow, sourceToDisplay }: CompositionLayout,
  eraseStart: number,
  eraseEnd: number,
): boolean {
  for (let row = startRow; row <= endRow; row++) {
    let column = 0
    for (const { text, columns } of rowCells(grid, row)) {
      const isErased = row === startRow && column >= eraseStart && column < eraseEnd
      const isShown = sourceToDisplay.has(row * grid.columns + column)
      if (!isErased && !isShown && text.trim() !== '') return false
      column += columns
    }
  }
  return true
}
