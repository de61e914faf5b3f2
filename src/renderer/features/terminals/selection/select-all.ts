import { lookThrough } from '../frames/look-through'
import type { TerminalView } from '../frames/terminal-view'
import { ScrollbackSelection } from './scrollback-selection'

/** Selects all that a terminal has printed, without the empty rows at the end of its screen, as long as that is wanted. */
export async function selectAll(
  view: TerminalView,
  isWanted: () => boolean,
): Promise<ScrollbackSelection | undefined> {
  let selection: ScrollbackSelection | undefined
  for await (const { frame } of lookThrough(view)) {
    if (!isWanted()) return undefined
    const { lines, columns } = frame.grid
    const lastWritten = lines.findLastIndex(({ runs }) => runs.some(({ text }) => /\S/.test(text)))
    const end = { row: Math.max(0, lastWritten), column: columns - 1 }
    selection ??= new ScrollbackSelection(frame, end, 'cell')
    selection.extend(frame, { row: 0, column: 0 })
  }
  return selection
}
