/**
 * A size in cells, compared by value; two undefined sizes are the same.
 */
export interface GridSize {
  columns: number
  rows: number
}

export function isSameSize(one: GridSize | undefined, other: GridSize | undefined): boolean {
  return one?.columns === other?.columns && one?.rows === other?.rows
}
