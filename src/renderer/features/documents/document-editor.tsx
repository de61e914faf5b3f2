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
  const extensions = useMemo(() => [extension, isProse ? EditorView.lineWrapping : []], [extension, isProse])

  const location = useLocationRequest(address)

  useEffect(() => {
    if (!editor || !location || !isVisible) return
    revealEditorLine(editor, location.line, location.column)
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

function projectRoot(state: ShellState): string | undefined {
  if (missingFolderWorkspace(state)) return undefined
  return inspectedWorktree(state)?.path ?? selectedWorkspace(state)?.rootPath
}
