const MOST_LINES = 10_000
const MOST_CELLS = 1_000_000

/** Whether a terminal may be so large. Some work goes through every row and column. */
export function isTerminalSize({ rows, columns }: { rows: number; columns: number }): boolean {
  const fits = (count: number) => count >= 1 && count <= MOST_LINES
  return fits(rows) && fits(columns) && rows * columns <= MOST_CELLS
}
