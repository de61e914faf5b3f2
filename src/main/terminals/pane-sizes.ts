/*
 * Turns the unknown value of a resize request into a checked list of pane sizes.
 */
import type { PaneSize } from '../../domain/terminals/terminal-requests'
import { requireDimension, requireId, requireObject } from '../hub/validators'

const MOST_PANES = 64

export function requirePaneSizes(value: unknown): PaneSize[] {
  // Takes 1 to 64 entries. A single bad one rejects the whole list.
  if (!Array.isArray(value) || value.length === 0 || value.length > MOST_PANES) {
    throw new Error('Invalid terminal resize payload.')
  }
  return value.map(size => {
    const { paneId, rows, columns } = requireObject(size)
    return {
      paneId: requireId(paneId, 'paneId'),
      rows: requireDimension(rows, 'rows'),
      columns: requireDimension(columns, 'columns'),
    }
  })
}
