/*
 * Draws a document's text in the code editor and adds go-to-definition, line wrapping for prose
 * and jumps to a requested place. The editor view arrives through a callback and is kept in state,
 * so that the effect waiting for it runs again once it is there. Edits go to the documents store,
 * which marks the document as dirty and no longer a preview.
 */
import { EditorView } from '@codemirror/view'
import { useEffect, useMemo, useState } from 'react'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { CodeEditor } from '../../kit/editor/code-editor'
import { revealEditorLine } from '../../kit/editor/editor-lines'
import { missingFolderWorkspace } from '../../model/folders/missing-folder'
import { inspectedWorktree } from '../../model/folders/repository'
import { selectedWorkspace } from '../../model/state/selectors'
import type { ShellState } from '../../model/state/shell-state'
import { useShell } from '../../model/state/shell-store'
import { useGoToDefinition } from './definitions/use-go-to-definition'
import { requestLocation, useLocationRequest } from './document-location'
import { changeDocument, type DocumentAddress } from './documents-store'

/** Chromium may need minutes to break one: the time grows with the square of its length. */
const ENDLESS_LINE = /.{20000}/

interface DocumentEditorProps {
  address: DocumentAddress
  document: OpenDocument
  isVisible: boolean
}

export function DocumentEditor({ address, document, isVisible }: DocumentEditorProps) {
  const { file, text, memoryKey } = document
  const [editor, setEditor] = useState<EditorView | null>(null)
  const { extension, popup } = useGoToDefinition(address.path, useShell(projectRoot))
  const isProse = file.contentType === 'markdown' || /\.md$/i.test(address.path)
  // biome-ignore lint/correctness/useExhaustiveDependencies: not looked at again after each letter
  const wraps = useMemo(() => isProse && !ENDLESS_LINE.test(String(text)), [isProse, memoryKey])
  // The array stays the same object until an entry changes, so typing does not hand the editor a
  // new set.
  const extensions = useMemo(() => [extension, wraps ? EditorView.lineWrapping : []], [extension, wraps])

  const location = useLocationRequest(address)

  useEffect(() => {
    // The request stays in its store until the editor exists and is visible. A heading is no line,
    // so such a request is not used up here.
    if (!editor || !location || 'heading' in location || !isVisible) return
    revealEditorLine(editor, location.line, location.column)
    // Kept, it would repeat the jump whenever the view is shown again.
    requestLocation(null)
  }, [editor, location, isVisible])

  return (
    <div className="document-editor">
      <CodeEditor
        path={address.path}
        text={text}
        memoryKey={memoryKey}
        readOnly={!file.editable}
        extensions={extensions}
        onChange={text => changeDocument(address, { text, dirty: true, preview: false, status: undefined })}
        onEditor={setEditor}
      />
      {popup}
    </div>
  )
}

/**
 * The inspected worktree goes before the workspace's own folder.
 */
function projectRoot(state: ShellState): string | undefined {
  if (missingFolderWorkspace(state)) return undefined
  return inspectedWorktree(state)?.path ?? selectedWorkspace(state)?.rootPath
}
