import { EditorView } from '@codemirror/view'

/** Puts the cursor there, in the middle of the view, with the keyboard. Lines count from 1, columns from 0. */
export function revealEditorLine(editor: EditorView, line: number, column = 0): void {
  const { doc } = editor.state
  const { from, to } = doc.line(Math.max(1, Math.min(line, doc.lines)))
  const anchor = Math.min(from + Math.max(0, column), to)
  editor.dispatch({ selection: { anchor }, effects: EditorView.scrollIntoView(anchor, { y: 'center' }) })
  editor.focus()
}
