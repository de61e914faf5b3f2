import { readsAlike } from '../comparable-text'
import { isScopeOfMachine, viewScopeKey, workspaceOfScope } from '../workspaces/view-scope'
import type { FileContent } from './file-records'
import { baseName } from './paths'

export type DocumentMode = 'source' | 'preview'

export interface OpenDocument {
  file: FileContent
  /** As edited, with LF at the ends of lines. After an edit it is the editor's own value, which is not yet joined. */
  text: string | { length: number; toString(): string }
  dirty: boolean
  /** What an editor knew of the text, such as its history, is kept by this object. It stays the same after a move. */
  memoryKey: object
  /** Replaced by the next document that is opened as a preview. */
  preview?: boolean
  /** How it is shown, where the file can also be previewed; the user's usual way when left out. */
  mode?: DocumentMode
  /** What the file has become while the text was unsaved. */
  outsideVersion?: FileContent
  isSaving?: boolean
  /** What saves have sent since the last answer to one. The file may hold any of it: the line has lost the answers. */
  sentContents?: readonly Uint8Array[]
  /** A reload that the user has asked for is running. */
  isRefreshing?: boolean
  isOpeningDefaultApp?: boolean
  /** The one read whose answer still counts. */
  awaitedRead?: symbol
  /** What came of the user's last action. */
  status?: 'upToDate' | 'refreshed' | 'openedDefaultApp'
  error?: string
}

export interface FoundDocument {
  workspaceId: string | null
  document: OpenDocument
}

/**
 * Looks through all view scopes of the machine, beginning with that of the workspace. With `resolvedPath`, a file is also
 * found that was opened by another spelling of its name, or through other folders.
 */
export function findOpenDocument(
  scopes: ReadonlyMap<string, readonly OpenDocument[]>,
  machineId: string,
  workspaceId: string | null,
  path: string,
  resolvedPath?: string,
): FoundDocument | null {
  const isWanted = ({ file }: OpenDocument) =>
    file.logicalPath === path ||
    ((file.resolvedPath || file.logicalPath) === resolvedPath &&
      readsAlike(baseName(file.logicalPath), baseName(path)))
  for (const scope of new Set([viewScopeKey(machineId, workspaceId), ...scopes.keys()])) {
    const document = scopes.get(scope)?.find(isWanted)
    if (document && isScopeOfMachine(scope, machineId))
      return { workspaceId: workspaceOfScope(scope), document }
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

/** Of two documents of one file the later one counts, in the place of the earlier. */
export function joinDocuments(...lists: (readonly OpenDocument[])[]): OpenDocument[] {
  return [...new Map(lists.flat().map(document => [document.file.logicalPath, document])).values()]
}

/** For a document at a new place: a save or a reload that is running answers to the old one. */
export function withoutRunningWork({ isSaving, isRefreshing, ...document }: OpenDocument): OpenDocument {
  return document
}
