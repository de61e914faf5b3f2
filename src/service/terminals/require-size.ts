import { invalidArgument } from '../requests/failure'

const MOST_LINES = 10_000
const MOST_CELLS = 1_000_000

export function requireSize({ rows, columns }: { rows: number; columns: number }): void {
  const fits = (count: number) => count >= 1 && count <= MOST_LINES
  if (!fits(rows) || !fits(columns) || rows * columns > MOST_CELLS) {
    throw invalidArgument(`A terminal cannot have ${rows} rows and ${columns} columns.`)
  }
}
