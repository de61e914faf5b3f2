/*
 * Turns a size that the domain does not allow into an invalid-argument failure that names both
 * numbers.
 */
import { isTerminalSize } from '../../domain/terminals/terminal-size'
import { invalidArgument } from '../requests/failure'

export function requireSize({ rows, columns }: { rows: number; columns: number }): void {
  if (!isTerminalSize({ rows, columns })) {
    throw invalidArgument(`A terminal cannot have ${rows} rows and ${columns} columns.`)
  }
}
