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
import { type FocusRequest, settleFocusRequest } from './document-focus'
import { changeDocument, type DocumentAddress } from './documents-store'

interface DocumentEditorProps {
  address: DocumentAddress
  document: OpenDocument
  focusRequest: FocusRequest | null
}

export function DocumentEditor({ address, document, focusRequest }: DocumentEditorProps) {
  const { file, text, memoryKey } = document
  const [editor, setEditor] = useState<EditorView | null>(null)
  const { extension, popup } = useGoToDefinition(address.path, useShell(projectRoot))
  const isProse = file.contentType === 'markdown' || /\.md$/i.test(address.path)
  const extensions = useMemo(() => [extension, isProse ? EditorView.lineWrapping : []], [extension, isProse])

  useEffect(() => {
    if (!editor || !focusRequest) return
    const { location } = focusRequest
    if (location) revealEditorLine(editor, location.line, location.column)
    else editor.focus()
    settleFocusRequest()
  }, [editor, focusRequest])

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
