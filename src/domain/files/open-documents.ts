import type { GitFileDiff } from '../git/git-records'
import type { FileContent } from './file-records'

export interface OpenDocument {
  file: FileContent
  /** As edited. */
  text: string
  dirty: boolean
  /** Replaced by the next document that is opened as a preview. */
  preview?: boolean
}

/** What is open in one workspace of one machine. */
export interface DocumentScope {
  documents: readonly OpenDocument[]
  activeDocumentPath: string | null
  openDiff: GitFileDiff | null
}

export interface FoundDocument {
  viewId: string
  workspaceId: string | null
  document: OpenDocument
}

export function emptyDocumentScope(): DocumentScope {
  return { documents: [], activeDocumentPath: null, openDiff: null }
}

/** The machine is a connection profile's id, or "local". */
export function documentScopeKey(machineId: string, workspaceId: string | null): string {
  return `${machineId}\0${workspaceId ?? ''}`
}

/** Looks through all scopes of the machine, beginning with the current one. */
export function findOpenDocument(
  scopes: ReadonlyMap<string, DocumentScope>,
  machineId: string,
  workspaceId: string | null,
  path: string,
): FoundDocument | null {
  const machine = documentScopeKey(machineId, null)
  const viewIds = new Set([documentScopeKey(machineId, workspaceId), ...scopes.keys()])
  for (const viewId of viewIds) {
    const document = scopes.get(viewId)?.documents.find(({ file }) => file.logicalPath === path)
    if (document && viewId.startsWith(machine)) {
      return { viewId, workspaceId: viewId.slice(machine.length) || null, document }
    }
  }
  return null
}

/**
 * A document that is open already stays as it is, unsaved text included, and opened for good it is no preview any
 * more. A new one takes the place of the first clean preview.
 */
export function insertDocument(
  documents: readonly OpenDocument[],
  document: OpenDocument,
  asPreview: boolean,
): OpenDocument[] {
  const isOpen = ({ file }: OpenDocument) => file.logicalPath === document.file.logicalPath
  if (documents.some(isOpen)) {
    return documents.map(open =>
      isOpen(open) ? { ...open, preview: asPreview && !open.dirty && open.preview === true } : open,
    )
  }
  const inserted = { ...document, preview: asPreview && !document.dirty }
  const replaced = documents.find(({ preview, dirty }) => preview && !dirty)
  return replaced ? documents.map(other => (other === replaced ? inserted : other)) : [...documents, inserted]
}
