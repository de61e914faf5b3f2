import type { EditorView } from '@codemirror/view'
import type { CommentedRange } from '../../../../domain/reviews/change-review'

export interface CodeSelection {
  /** In the order in which they stand in the text. */
  ranges: CommentedRange[]
  /** Where the chosen one stands on the screen, if its start is in sight. */
  place: { left: number; top: number; bottom: number } | null
}

/** What is selected in an editor. Null when it is nothing. */
export function selectedCode(editor: EditorView): CodeSelection | null {
  const { doc, selection } = editor.state
  const selected = selection.ranges.filter(({ empty }) => !empty)
  const primary = selection.main.empty ? selected[0] : selection.main
  if (!primary) return null
  const ranges = selected.map(({ from, to }) => {
    const [start, end] = [doc.lineAt(from), doc.lineAt(to)]
    return {
      startLine: start.number,
      startColumn: from - start.from + 1,
      endLine: end.number,
      endColumn: to - end.from + 1,
      selectedText: doc.sliceString(from, to),
    }
  })
  const start = editor.coordsAtPos(primary.from)
  const end = editor.coordsAtPos(primary.to, -1)
  return { ranges, place: start && { left: start.left, top: start.top, bottom: (end ?? start).bottom } }
}
