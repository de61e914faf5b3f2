import { isolateHistory } from '@codemirror/commands'
import { Annotation, Compartment, type Extension, type Text } from '@codemirror/state'
import { EditorView, type ViewUpdate } from '@codemirror/view'
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { changedStretch } from '../../../domain/documents/changed-stretch'
import { languageForFile, loadLanguageForFile } from './editor-languages'
import { editorSetup, readOnlyEditor } from './editor-setup'

interface CodeEditorProps {
  /** Tells the language, and names the editor. */
  path: string
  /**
   * A new string replaces the text, and cursor and scroll position stay. What `onChange` gave may be handed back as
   * it is: joining a large text at every key would take longer than the key.
   */
  text: string | { toString(): string }
  readOnly?: boolean
  /** The same value as long as nothing has changed. */
  extensions?: Extension
  /** After each edit of the user. */
  onChange?: (text: Text) => void
  /** Gets the editor when it stands in the page, and null when it goes. */
  onEditor?: (editor: EditorView | null) => void
}

const NO_EXTENSIONS: Extension = []
const language = new Compartment()
const options = new Compartment()
const givenText = Annotation.define<true>()

/** Fills the height of its parent. It is large: import whatever draws it with `lazy`. */
export function CodeEditor(props: CodeEditorProps) {
  const { path, text, readOnly = false, extensions = NO_EXTENSIONS, onChange, onEditor } = props
  const parent = useRef<HTMLDivElement>(null)
  const [editor, setEditor] = useState<EditorView>()

  const reportEdit = useEffectEvent(({ docChanged, transactions, state }: ViewUpdate) => {
    if (docChanged && !transactions.some(change => change.annotation(givenText))) onChange?.(state.doc)
  })
  const open = useEffectEvent(() => {
    const opened = new EditorView({
      parent: parent.current!,
      doc: text.toString(),
      extensions: [
        options.of([]),
        language.of(languageForFile(path)?.support ?? []),
        editorSetup(),
        EditorView.updateListener.of(reportEdit),
      ],
    })
    setEditor(opened)
    onEditor?.(opened)
    return () => {
      onEditor?.(null)
      opened.destroy()
    }
  })
  useLayoutEffect(() => open(), [])

  useLayoutEffect(() => {
    const label = EditorView.contentAttributes.of({ 'aria-label': path })
    editor?.dispatch({ effects: options.reconfigure([label, extensions, readOnly ? readOnlyEditor : []]) })
  }, [editor, path, readOnly, extensions])

  useLayoutEffect(() => {
    if (editor && typeof text === 'string') replaceText(editor, text)
  }, [editor, text])

  useEffect(() => {
    let isWanted = true
    void loadLanguageForFile(path).then(support => {
      if (isWanted) editor?.dispatch({ effects: language.reconfigure(support) })
    })
    return () => {
      isWanted = false
    }
  }, [editor, path])

  return <div ref={parent} className="code-editor" />
}

/** One step of the history, so that Undo brings back what was replaced. */
function replaceText(editor: EditorView, text: string): void {
  const changes = changedStretch(editor.state.doc.toString(), text)
  if (changes) editor.dispatch({ changes, annotations: [givenText.of(true), isolateHistory.of('full')] })
}
