import type { OpenDocument } from '../../../domain/files/open-documents'
import { documentLeafId } from '../../../domain/workbench/layout'
import { showLeaf } from '../../model/selection/workbench-groups'
import { featureStore } from '../../model/state/feature-store'
import { viewScope } from '../../model/state/selectors'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { stateReached } from '../../model/state/state-reached'
import { leafItem } from '../../model/views/view-kinds'

interface DocumentsState {
  /** By view scope. A machine keeps its documents while another one is shown. */
  documentsByScope: ReadonlyMap<string, readonly OpenDocument[]>
  /** For each view scope, the files that are just being opened because its stored layout names them. */
  awaitedPaths: ReadonlyMap<string, readonly string[]>
  /** The view scopes whose unsaved text has come back from the journal. */
  recoveredScopes: ReadonlySet<string>
  /** For each view scope, the last stored layout whose documents have been opened here. */
  restoredLayouts: ReadonlyMap<string, RestoredLayout>
}

interface RestoredLayout {
  revision: number
  paths: readonly string[]
}

/** An answer goes to the document that has asked, whatever the window shows by then. */
export interface DocumentAddress {
  scope: string
  path: string
}

export const documents = featureStore<DocumentsState>(() => ({
  documentsByScope: new Map(),
  awaitedPaths: new Map(),
  recoveredScopes: new Set(),
  restoredLayouts: new Map(),
}))

const EMPTY_DOCUMENTS: readonly OpenDocument[] = []

export function documentsIn(scope: string): readonly OpenDocument[] {
  return documents.getState().documentsByScope.get(scope) ?? EMPTY_DOCUMENTS
}

/** Works as a selector for `useShell`, too. */
export function shownDocuments(state: ShellState): readonly OpenDocument[] {
  return documentsIn(viewScope(state))
}

/** The documents of the shown workspace that are open or will be in a moment, so that no tab has to make room for them. */
export function shownDocumentPaths(state: ShellState): string[] {
  const openPaths = shownDocuments(state).map(({ file }) => file.logicalPath)
  const awaitedPaths = documents.getState().awaitedPaths.get(viewScope(state)) ?? []
  return [...new Set([...openPaths, ...awaitedPaths])]
}

export function activeDocumentPath(state: ShellState): string | null {
  const item = state.frontView.kind === 'leaf' ? leafItem(state, state.frontView.leafId) : undefined
  return item?.kind === 'document' ? item.path : null
}

/** In the shown workspace. */
export function addressOf(path: string): DocumentAddress {
  return { scope: viewScope(shell.getState()), path }
}

export function documentAt({ scope, path }: DocumentAddress): OpenDocument | undefined {
  return documentsIn(scope).find(({ file }) => file.logicalPath === path)
}

export function useDocument(address: DocumentAddress): OpenDocument | undefined {
  return documents.use(() => documentAt(address))
}

export function saveEnded(address: DocumentAddress): Promise<void> {
  return stateReached(() => !documentAt(address)?.isSaving)
}

/** Of all machines and workspaces. */
export function unsavedDocuments(): (DocumentAddress & { document: OpenDocument })[] {
  return [...documents.getState().documentsByScope].flatMap(([scope, open]) =>
    open.filter(({ dirty }) => dirty).map(document => ({ scope, path: document.file.logicalPath, document })),
  )
}

export function awaitDocuments(scope: string, paths: readonly string[]): void {
  documents.setState(({ awaitedPaths }) => ({ awaitedPaths: new Map(awaitedPaths).set(scope, paths) }))
}

export function setDocuments(scope: string, open: readonly OpenDocument[]): void {
  documents.setState(withDocuments(scope, open))
}

export function withDocuments(scope: string, open: readonly OpenDocument[]): Partial<DocumentsState> {
  const documentsByScope = new Map(documents.getState().documentsByScope).set(scope, open)
  if (open.length === 0) documentsByScope.delete(scope)
  return { documentsByScope }
}

/** Does nothing for a document that has been closed. */
export function changeDocument(address: DocumentAddress, change: Partial<OpenDocument>): void {
  const document = documentAt(address)
  if (!document) return
  setDocuments(
    address.scope,
    documentsIn(address.scope).map(other => (other === document ? { ...document, ...change } : other)),
  )
}

export function removeDocument({ scope, path }: DocumentAddress): void {
  setDocuments(
    scope,
    documentsIn(scope).filter(({ file }) => file.logicalPath !== path),
  )
}

/**
 * Changes the shown workspace's documents and brings one of them in front. Those that go do so last: without its
 * front view the window would turn to another one for a moment, and give that the keyboard.
 */
export function replaceShownDocuments(next: readonly OpenDocument[], frontPath: string): void {
  const { scope } = addressOf(frontPath)
  const nextPaths = next.map(({ file }) => file.logicalPath)
  setDocuments(scope, [
    ...next,
    ...documentsIn(scope).filter(({ file }) => !nextPaths.includes(file.logicalPath)),
  ])
  showLeaf(documentLeafId(frontPath))
  setDocuments(scope, next)
}
