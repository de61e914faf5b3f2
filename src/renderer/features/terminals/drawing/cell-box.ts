/** A cell of a row, in device pixels. */
export interface CellBox {
  left: number
  width: number
  height: number
}
