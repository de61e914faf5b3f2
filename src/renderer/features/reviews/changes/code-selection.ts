import type { EditorView } from '@codemirror/view'
import type { CommentedRange } from '../../../../domain/reviews/change-review'

export interface CodeSelection {
  /** In the order in which they stand in the text. */
  ranges: CommentedRange[]
  /** Where the chosen one begins on the screen, if that is in sight. */
  start: { left: number; top: number } | null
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
  return { ranges, start: editor.coordsAtPos(primary.from) }
}
