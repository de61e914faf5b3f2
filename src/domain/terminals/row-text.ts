/*
 * Joins a row's runs in order, without padding gaps between columns.
 */
import type { TerminalRow } from './grid'

export function rowText({ runs }: TerminalRow): string {
  return runs.map(({ text }) => text).join('')
}
