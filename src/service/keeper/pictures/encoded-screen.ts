import type { Emulator } from '../emulator/emulator'
import { encodeRow } from './encode-row'
import { encodeCursor, encodeInputState, type Picture } from './picture'

/** Takes pictures of a terminal for all its views. Only the rows of the screen that have changed are read again. */
export class EncodedScreen {
  private lines: Buffer[] = []

  constructor(private readonly emulator: Emulator) {}

  /** `offset` counts the rows by which the view stands above the live screen. */
  picture(offset: number): Picture {
    const { emulator } = this
    const { columns, rows, scrollbackRows, discardedRows } = emulator
    this.refresh()
    const history = Math.min(offset, rows)
    const lines = this.lines.slice(0, rows - history)
    for (let row = 1; row <= history; row++) {
      lines.unshift(encodeRow(emulator, scrollbackRows - offset + history - row))
    }
    const cursor = emulator.cursor()
    const cursorRow = cursor.row - scrollbackRows + offset
    return {
      columns,
      rows,
      lines,
      cursor: cursorRow < rows ? encodeCursor(cursor, cursorRow) : undefined,
      screen: emulator.isAlternateScreen ? 'TERMINAL_SCREEN_ALTERNATE' : 'TERMINAL_SCREEN_PRIMARY',
      input: encodeInputState(emulator.inputState()),
      offsetFromBottom: offset,
      maximumOffsetFromBottom: scrollbackRows,
      discardedRows,
    }
  }

  private refresh(): void {
    const { emulator, lines } = this
    const { first, last } = emulator.takeChangedRows()
    lines.length = emulator.rows
    // The row above tells whether its line goes on in the first one.
    for (let row = Math.max(first - 1, 0); row <= last; row++) {
      lines[row] = encodeRow(emulator, emulator.scrollbackRows + row)
    }
  }
}
