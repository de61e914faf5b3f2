import { historyField, isolateHistory } from '@codemirror/commands'
import { indentUnit } from '@codemirror/language'
import { Annotation, Compartment, type EditorSelection, type Extension, type Text } from '@codemirror/state'
import { EditorView, type ViewUpdate } from '@codemirror/view'
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { changedStretch } from '../../../domain/documents/changed-stretch'
import { indentationOf } from '../../../domain/documents/indentation'
import { baseName } from '../../../domain/files/paths'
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
  /** An editor that opens with the key of an earlier one goes on with its history, at its cursor. */
  memoryKey?: object
  readOnly?: boolean
  /** The same value as long as nothing has changed. */
  extensions?: Extension
  /** After each edit of the user. */
  onChange?: (text: Text) => void
  /** Gets the editor when it stands in the page, and null when it goes. */
  onEditor?: (editor: EditorView | null) => void
}

interface Memory {
  doc: Text
  selection: EditorSelection
  history: unknown
}

const memories = new WeakMap<object, Memory>()
const NO_EXTENSIONS: Extension = []
const language = new Compartment()
const options = new Compartment()
const givenText = Annotation.define<true>()

/** Fills the height of its parent. It is large: import whatever draws it with `lazy`. */
export function CodeEditor(props: CodeEditorProps) {
  const { path, text, memoryKey, readOnly = false, extensions = NO_EXTENSIONS, onChange, onEditor } = props
  const parent = useRef<HTMLDivElement>(null)
  const [editor, setEditor] = useState<EditorView>()
  /** What the editor holds, as long as nothing has changed. To join a large text again would take seconds. */
  const heldText = useRef<string>(undefined)

  const reportEdit = useEffectEvent(({ docChanged, transactions, state }: ViewUpdate) => {
    if (docChanged) heldText.current = undefined
    if (docChanged && !transactions.some(change => change.annotation(givenText))) onChange?.(state.doc)
  })
  const remember = useEffectEvent((left: EditorView) => {
    const { doc, selection } = left.state
    const history = left.state.field(historyField)
    if (memoryKey) memories.set(memoryKey, { doc, selection, history })
  })
  const open = useEffectEvent(() => {
    const memory = memoryKey && memories.get(memoryKey)
    const given = text.toString()
    const opened = new EditorView({
      parent: parent.current!,
      doc: memory?.doc ?? given,
      selection: memory?.selection,
      scrollTo: memory && EditorView.scrollIntoView(memory.selection.main, { y: 'center' }),
      extensions: [
        memory ? historyField.init(() => memory.history) : [],
        options.of([]),
        language.of(languageForFile(path)?.support ?? []),
        editorSetup(),
        indentUnit.of(indentationOf(given, baseName(path))),
        EditorView.updateListener.of(reportEdit),
      ],
    })
    if (memory) replaceText(opened, given)
    heldText.current = given
    setEditor(opened)
    onEditor?.(opened)
    return () => {
      onEditor?.(null)
      remember(opened)
      opened.destroy()
    }
  })
  useLayoutEffect(() => open(), [])

  useLayoutEffect(() => {
    const label = EditorView.contentAttributes.of({ 'aria-label': path })
    editor?.dispatch({ effects: options.reconfigure([label, extensions, readOnly ? readOnlyEditor : []]) })
  }, [editor, path, readOnly, extensions])

  useLayoutEffect(() => {
    if (editor && typeof text === 'string' && text !== heldText.current) replaceText(editor, text)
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
