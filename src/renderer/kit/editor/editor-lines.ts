import { EditorView } from '@codemirror/view'

/** As `moveCursorToLine`, with the keyboard. */
export function revealEditorLine(editor: EditorView, line: number, column = 0): void {
  moveCursorToLine(editor, line, column)
  editor.focus()
}

/** Puts the cursor there, in the middle of the view. Lines count from 1, columns from 0. */
export function moveCursorToLine(editor: EditorView, line: number, column = 0): void {
  const { doc } = editor.state
  const { from, to } = doc.line(Math.max(1, Math.min(line, doc.lines)))
  const anchor = Math.min(from + Math.max(0, column), to)
  editor.dispatch({ selection: { anchor }, effects: EditorView.scrollIntoView(anchor, { y: 'center' }) })
}

/** Shows a line in the middle of the view, and leaves the cursor and the keyboard where they are. */
export function scrollEditorToLine(editor: EditorView, line: number): void {
  const { doc } = editor.state
  const { from } = doc.line(Math.max(1, Math.min(line, doc.lines)))
  editor.dispatch({ effects: EditorView.scrollIntoView(from, { y: 'center' }) })
}
