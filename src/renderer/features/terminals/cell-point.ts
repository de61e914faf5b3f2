/** A cell of the visible grid. */
export interface CellPoint {
  column: number
  row: number
}
