import { EditorView } from '@codemirror/view'

/** Puts the keyboard into the text, or into what scrolls or plays. Until that is there, the view itself has it. */
export function focusDocument(path: string): void {
  const view = document.querySelector<HTMLElement>(`[data-document-path="${CSS.escape(path)}"]`)
  const content = view?.querySelector<HTMLElement>('.cm-content, [tabindex="0"]')
  const editor = content && EditorView.findFromDOM(content)
  // It has its own cursor.
  if (editor) editor.focus()
  else (content ?? view)?.focus({ preventScroll: true })
}
