/*
 * Carries the results of a batch of file operations over to what is open: the documents and the
 * workbench leaves that show them. Both ask where each path has gone, drop what was removed and
 * let one path appear only once. They part over unsaved text, which keeps a document open but not
 * its leaf.
 */
import { documentLeafId, type WorkbenchItem, type WorkbenchLayout } from '../workbench/layout'
import { keepWorkbenchLeaves, mapWorkbenchTree } from '../workbench/split-tree'
import { type FileOperationResult, pathAfterOperations } from './file-operations'
import { type OpenDocument, withoutRunningWork } from './open-documents'

/** Documents follow their files and close with them, but unsaved text always stays open. */
export function relocateDocuments(
  documents: readonly OpenDocument[],
  results: readonly FileOperationResult[],
): OpenDocument[] {
  const relocated = documents.flatMap(document => relocateDocument(document, results) ?? [])
  // A document can outlive its file, and another file can move to that path.
  return relocated.filter(document => {
    // The document is among its own namesakes. An unsaved one wins, else the first: if a is
    // deleted with unsaved text and b moves to a, the unsaved a stays and the moved b is dropped.
    const namesakes = relocated.filter(({ file }) => file.logicalPath === document.file.logicalPath)
    return document === (namesakes.find(({ dirty }) => dirty) ?? namesakes[0])
  })
}

/** Leaves follow their files, and go with them whether their text is saved or not. */
export function relocateWorkbenchItems(
  layout: WorkbenchLayout,
  results: readonly FileOperationResult[],
): WorkbenchLayout {
  const items = new Map<string, WorkbenchItem>()
  // Old leaf ids to new ones, null for leaves that close. A document's id is made from its path,
  // so a move changes it and the trees below must be renamed to match the items.
  const newIds = new Map<string, string | null>()
  for (const item of layout.items) {
    const relocated = relocateItem(item, results)
    // When two items end at one path, the first keeps it and the leaf of the second closes, so no
    // id occurs twice.
    const stays = relocated !== null && !items.has(relocated.id)
    if (stays) items.set(relocated.id, relocated)
    newIds.set(item.id, stays ? relocated.id : null)
  }
  const groups = layout.groups.flatMap(({ id, root }) => {
    // A leaf without an item gives undefined here, not null, and so stays under its own id.
    const kept = keepWorkbenchLeaves(root, leafId => newIds.get(leafId) !== null)
    if (!kept) return []
    const renamed = mapWorkbenchTree(kept, node =>
      node.paneId ? { id: node.id, paneId: newIds.get(node.paneId) ?? node.paneId } : node,
    )
    return [{ id, root: renamed }]
  })
  return { ...layout, groups, items: [...items.values()] }
}

function relocateDocument(
  document: OpenDocument,
  results: readonly FileOperationResult[],
): OpenDocument | null {
  const { file } = document
  const logicalPath = pathAfterOperations(file.logicalPath, results)
  if (logicalPath === null) return document.dirty ? document : null
  if (logicalPath === file.logicalPath) return document
  // The resolved path belonged to the old place, so it is emptied, which stands for unknown.
  return { ...withoutRunningWork(document), file: { ...file, logicalPath, resolvedPath: '' } }
}

function relocateItem(item: WorkbenchItem, results: readonly FileOperationResult[]): WorkbenchItem | null {
  if (item.kind !== 'document') return item
  const path = pathAfterOperations(item.path, results)
  return path ? { kind: 'document', id: documentLeafId(path), path } : null
}
