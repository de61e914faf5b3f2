/** A terminal's picture as the rows that it consists of. All sizes are in device pixels. */
export interface RowStack {
  /** Lets the canvas have at least this size. The picture begins in its upper left corner. */
  reserve(width: number, height: number): void
  /** All rows have to be set afterwards. */
  resize(width: number, rowHeight: number, rowCount: number): void
  /** Moves the whole picture down, or up by a negative number of rows. Those that come in have to be set. */
  shift(rows: number): void
  setRow(row: number, picture: HTMLCanvasElement): void
  show(): void
}
