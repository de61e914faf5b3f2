import type { CellPoint } from '../cell-point'
import { isApplicationMode, type TerminalFrame } from '../frames/terminal-frame'
import { refindSelection } from './refind-selection'
import { ScrollbackSelection } from './scrollback-selection'
import type { SelectionUnit } from './selection-unit'
import {
  type AbsoluteSelection,
  type TerminalSelection,
  toAbsoluteSelection,
  toVisibleSelection,
} from './terminal-selection'

/** What is selected in one pane. It stays on its text when the view scrolls, or when the program scrolls its screen. */
export class PaneSelection {
  #frame: TerminalFrame
  #drag: ScrollbackSelection | undefined
  #selection: AbsoluteSelection | undefined
  #visible: TerminalSelection | undefined
  /** Where the selection was seen last. */
  #lastVisible: TerminalSelection | undefined
  #text = ''

  constructor(frame: TerminalFrame) {
    this.#frame = frame
  }

  get visible(): TerminalSelection | undefined {
    return this.#visible
  }

  get text(): string {
    return this.#drag ? this.#drag.text(this.#frame.grid.columns) : this.#text
  }

  start(cell: CellPoint, unit: SelectionUnit): void {
    this.clear()
    this.#drag = new ScrollbackSelection(this.#frame, cell, unit)
    this.#select(this.#drag.selection)
  }

  /** Takes a selection that was made without a pointer. */
  take(selection: ScrollbackSelection): void {
    this.#drag = selection
    this.#select(selection.selection)
    this.endDrag()
  }

  extend(cell: CellPoint): void {
    this.#drag?.extend(this.#frame, cell)
    if (this.#drag) this.#select(this.#drag.selection)
  }

  /** Keeps what is selected, and its text, without following the pointer any longer. */
  endDrag(): void {
    this.#text = this.text
    this.#drag = undefined
    if (this.#text === '') this.clear()
  }

  clear(): void {
    this.#drag = undefined
    this.#text = ''
    this.#lastVisible = undefined
    this.#select(undefined)
  }

  /** Takes the next frame that the pane shows, with the cell in it that is under a dragging pointer. */
  follow(frame: TerminalFrame, pointerCell: CellPoint | undefined): void {
    const wasApplicationMode = isApplicationMode(this.#frame.grid)
    this.#frame = frame
    if (this.#drag && isApplicationMode(frame.grid) !== wasApplicationMode) this.endDrag()
    if (this.#drag && pointerCell) {
      this.extend(pointerCell)
    } else if (!this.#drag && isApplicationMode(frame.grid) && this.#lastVisible) {
      const found = refindSelection(frame.grid, this.#text, this.#lastVisible)
      if (found) this.#select(toAbsoluteSelection(found, frame))
      else this.#visible = undefined
    } else {
      this.#select(this.#selection)
    }
  }

  #select(selection: AbsoluteSelection | undefined): void {
    this.#selection = selection
    this.#visible = selection && toVisibleSelection(selection, this.#frame)
    this.#lastVisible = this.#visible ?? this.#lastVisible
  }
}
