/*
 * Grows a selection by cells, words or lines, from the unit where a drag began to the one under
 * the pointer. Both ends are held in absolute rows, so they stay valid while the view moves. The
 * lines of each frame passed in are kept by the same row numbers, and the text is put together
 * from them, so it can span more than one view.
 */
import type { TerminalRow } from '../../../../domain/terminals/grid'
import type { CellPoint } from '../cell-point'
import { firstRowOf, type TerminalFrame } from '../frames/terminal-frame'
import { columnTexts, terminalSelectionText } from './selected-text'
import { type SelectionUnit, unitAt } from './selection-unit'
import { type AbsoluteSelection, inReadingOrder, isBefore, toAbsoluteSelection } from './terminal-selection'

/** A selection under a drag. The view may scroll meanwhile, so it remembers the rows that it has seen. */
export class ScrollbackSelection {
  readonly #unit: SelectionUnit
  readonly #origin: AbsoluteSelection
  /**
   * Lets a word of one letter count as a selection, while a click on a blank leaves none.
   */
  readonly #beginsInWord: boolean
  /**
   * A row that is seen again replaces its older content.
   */
  readonly #rows = new Map<bigint, TerminalRow>()
  #selection: AbsoluteSelection

  constructor(frame: TerminalFrame, cell: CellPoint, unit: SelectionUnit) {
    this.#unit = unit
    this.#origin = toAbsoluteSelection(unitAt(frame.grid, cell, unit), frame)
    this.#beginsInWord = unit === 'word' && /\S/.test(columnTexts(frame.grid, cell.row)[cell.column] ?? '')
    this.#selection = this.#origin
    this.#remember(frame)
  }

  /** Undefined for a single cell, which is what a plain click leaves, unless it is a word. */
  get selection(): AbsoluteSelection | undefined {
    const { anchor, focus } = this.#selection
    const isOneCell = anchor.row === focus.row && anchor.column === focus.column
    return isOneCell && !this.#beginsInWord ? undefined : this.#selection
  }

  extend(frame: TerminalFrame, cell: CellPoint): void {
    this.#remember(frame)
    const unit = toAbsoluteSelection(unitAt(frame.grid, cell, this.#unit), frame)
    // Going backwards, the far end of the first unit becomes the anchor, so that unit stays
    // selected: from a word in columns 4 to 5 to one in 0 to 2, the anchor is 5 and the focus 0.
    this.#selection = isBefore(unit.anchor, this.#origin.anchor)
      ? { anchor: this.#origin.focus, focus: unit.anchor }
      : { anchor: this.#origin.anchor, focus: unit.focus }
  }

  /** Empty when rows were passed without being seen. */
  text(columns: number): string {
    if (!this.selection) return ''
    const [first, last] = inReadingOrder(this.selection)
    const lines: TerminalRow[] = []
    for (let row = first.row; row <= last.row; row++) {
      const line = this.#rows.get(row)
      if (!line) return ''
      lines.push(line)
    }
    // The collected lines count from 0 again, so rows 80 to 102 become 0 to 22.
    return terminalSelectionText(
      { columns, lines },
      { anchor: { row: 0, column: first.column }, focus: { row: lines.length - 1, column: last.column } },
    )
  }

  #remember(frame: TerminalFrame): void {
    const firstRow = firstRowOf(frame)
    for (const [row, line] of frame.grid.lines.entries()) this.#rows.set(firstRow + BigInt(row), line)
  }
}
