import type { CellPoint } from '../cell-point'
import { inReadingOrder, type TerminalSelection } from '../selection/terminal-selection'
import type { CompositionLayout } from './composition-layout'

export interface SearchHighlight {
  row: number
  startColumn: number
  /** The first column behind the match. */
  endColumn: number
  /** The match that the search stands on. */
  active: boolean
}

/** A link in reading order, which may go on over several rows. `endColumn` is the first one behind it. */
export interface LinkRange {
  text: string
  row: number
  startColumn: number
  endRow: number
  endColumn: number
}

export interface LinkInteraction {
  range: LinkRange
  pressed: boolean
}

/** What is marked on a terminal, in cells of its grid. */
export interface Overlays {
  selection?: TerminalSelection | undefined
  searchHighlights: readonly SearchHighlight[]
  linkRanges: readonly LinkRange[]
  linkInteraction?: LinkInteraction | undefined
}

export type SpanKind = 'match' | 'activeMatch' | 'selection' | 'link' | 'hoveredLink' | 'pressedLink'

/** Marked cells of one row. */
export interface OverlaySpan {
  kind: SpanKind
  start: number
  end: number
}

/** The spans of every row that has any, in the order in which they are painted. */
export function overlaySpans(
  { selection, searchHighlights, linkRanges, linkInteraction }: Overlays,
  { columns, rows }: { columns: number; rows: number },
  layout: CompositionLayout | undefined,
): Map<number, OverlaySpan[]> {
  const spans = new Map<number, OverlaySpan[]>()
  const add = (kind: SpanKind, row: number, startColumn: number, endColumn: number) => {
    const start = Math.min(Math.max(startColumn, 0), columns)
    const end = Math.min(Math.max(endColumn, start), columns)
    for (const shown of shownCells(row, start, end, layout)) {
      const span = { kind, start: shown.start, end: shown.end }
      const others = spans.get(shown.row)
      if (others) others.push(span)
      else spans.set(shown.row, [span])
    }
  }
  const addRange = (kind: SpanKind, from: CellPoint, to: CellPoint) => {
    for (let row = Math.max(from.row, 0); row <= Math.min(to.row, rows - 1); row++) {
      add(kind, row, row === from.row ? from.column : 0, row === to.row ? to.column : columns)
    }
  }
  const addLink = (kind: SpanKind, link: LinkRange) =>
    addRange(kind, { row: link.row, column: link.startColumn }, { row: link.endRow, column: link.endColumn })

  for (const { row, startColumn, endColumn, active } of searchHighlights) {
    if (row >= 0 && row < rows) add(active ? 'activeMatch' : 'match', row, startColumn, endColumn)
  }
  if (selection) {
    const [first, last] = inReadingOrder(selection)
    addRange('selection', first, { row: last.row, column: last.column + 1 })
  }
  for (const link of linkRanges) addLink('link', link)
  if (linkInteraction) {
    addLink(linkInteraction.pressed ? 'pressedLink' : 'hoveredLink', linkInteraction.range)
  }
  return spans
}

/** Where cells of a row are shown while a composition moves the rest of its line. */
function shownCells(row: number, start: number, end: number, layout: CompositionLayout | undefined) {
  if (start === end) return []
  if (!layout || row < layout.startRow || row > layout.endRow) return [{ row, start, end }]
  const pieces: { row: number; start: number; end: number }[] = []
  for (let column = start; column < end; column++) {
    const index = layout.sourceToDisplay.get(row * layout.columns + column)
    if (index === undefined) continue
    const shown = { row: Math.floor(index / layout.columns), column: index % layout.columns }
    const last = pieces.at(-1)
    if (last && last.row === shown.row && last.end === shown.column) last.end++
    else pieces.push({ row: shown.row, start: shown.column, end: shown.column + 1 })
  }
  return pieces
}
