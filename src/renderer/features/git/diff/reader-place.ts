import type { Text } from '@codemirror/state'
import { EditorView } from '@codemirror/view'

/** Lines that come or go above rarely move a place farther. */
const FARTHEST_LINES = 10_000

interface Line {
  number: number
  text: string
}

/** Where somebody reads in a text that makes room for a newer one. */
export interface ReaderPlace {
  /** The line that stands first in the pane, which may show a part of it. */
  first: Line
  firstTop: number
  cursor: Line
  hasKeyboard: boolean
}

export function readerPlaceIn(editor: EditorView, pane: HTMLElement): ReaderPlace {
  const { doc, selection } = editor.state
  const { top } = pane.getBoundingClientRect()
  const { from } = editor.lineBlockAtHeight(top - editor.documentTop)
  return {
    first: doc.lineAt(from),
    firstTop: (editor.coordsAtPos(from)?.top ?? top) - top,
    cursor: doc.lineAt(selection.main.head),
    hasKeyboard: editor.hasFocus,
  }
}

export function returnReader(
  editor: EditorView,
  { first, firstTop, cursor, hasKeyboard }: ReaderPlace,
): void {
  const { doc } = editor.state
  editor.dispatch({
    selection: { anchor: startOf(cursor, doc) },
    effects: EditorView.scrollIntoView(startOf(first, doc), { y: 'start', yMargin: firstTop }),
  })
  if (hasKeyboard) editor.focus()
}

/** Of the nearest line with the same text. */
function startOf({ number, text }: Line, doc: Text): number {
  for (let away = 0; away < FARTHEST_LINES; away++) {
    for (const near of [number - away, number + away]) {
      const line = near > 0 && near <= doc.lines && doc.line(near)
      if (line && line.text === text) return line.from
    }
  }
  return doc.line(Math.min(number, doc.lines)).from
}
