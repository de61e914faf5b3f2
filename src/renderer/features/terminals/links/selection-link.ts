/*
 * Joins the trimmed lines of a selection without spaces and reads the result as one link. Several
 * finds count as none, and the joined text is then tried as a whole. Every candidate gets the
 * range of the entire selection, so they differ in value alone.
 */
import { findTerminalResources } from '../../../../domain/terminals/find-terminal-resources'
import {
  explicitTerminalResource,
  MAX_TERMINAL_RESOURCE_CANDIDATES,
  MAX_TERMINAL_RESOURCE_LENGTH,
} from '../../../../domain/terminals/terminal-resource'
import { inReadingOrder, type TerminalSelection } from '../selection/terminal-selection'
import type { TerminalLink } from './terminal-link'

/** A selected text as one link, also where a program has broken a path into indented lines. */
export function linkOfSelection(
  selection: TerminalSelection | undefined,
  text: string,
): TerminalLink | undefined {
  if (!selection || text.length > MAX_TERMINAL_RESOURCE_LENGTH) return undefined
  const joined = text
    .split('\n')
    .map(line => line.trim())
    .join('')
  const [found, ...others] = findTerminalResources(joined)
  const only = others.length === 0 ? found : undefined
  const resource = only?.explicit ? only : explicitTerminalResource(joined)
  if (!resource) return undefined
  const readings = [...resource.candidates]
  // Readings found in the text come after those of the whole, and only if they begin at its start.
  // Duplicates go before the list is cut to its greatest length.
  if (only && only.candidates[0]!.start === 0) readings.push(...only.candidates)
  const values = [...new Set(readings.map(({ value }) => value))].slice(0, MAX_TERMINAL_RESOURCE_CANDIDATES)

  const [first, last] = inReadingOrder(selection)
  const range = {
    text,
    row: first.row,
    startColumn: first.column,
    endRow: last.row,
    endColumn: last.column + 1,
  }
  return { kind: resource.kind, candidates: values.map(value => ({ value, range })), preferred: 0 }
}
