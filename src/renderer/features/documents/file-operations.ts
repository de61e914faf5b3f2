/*
 * Keeps open documents in step with operations on their files. Before the operations run, a guard
 * refuses those that would move or remove a file with unsaved text on the shown machine.
 * Afterwards the results are applied first to the layouts and then to each scope's documents, for
 * the machine that the caller names, shown or not.
 */
import {
  type FileOperation,
  type FileOperationResult,
  pathAfterOperations,
  removesFilePath,
} from '../../../domain/files/file-operations'
import { containsFilePath } from '../../../domain/files/paths'
import { relocateDocuments, relocateWorkbenchItems } from '../../../domain/files/relocate-documents'
import { isScopeOfMachine } from '../../../domain/workspaces/view-scope'
import { t } from '../../../locales/i18n'
import { machineId, viewScope } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { showToast } from '../../model/toasts/show-toast'
import { transformDocuments } from '../../model/workbench/page-workbench'
import {
  activeDocumentPath,
  documents,
  replaceShownDocuments,
  setDocuments,
  unsavedDocuments,
} from './documents-store'

/** False, with a warning, when the operations would take files away from under their unsaved text. */
export function guardFileOperations(operations: readonly FileOperation[]): boolean {
  const taking = operations.filter(({ kind }) => kind === 'move' || removesFilePath(kind))
  // Compared by containment, so that moving `/a` also concerns unsaved text in `/a/b.txt`.
  const items = unsavedPaths(machineId(shell.getState())).filter(path =>
    taking.some(operation => containsFilePath(operation.path, path)),
  )
  if (items.length === 0) return true
  showToast({
    tone: 'warning',
    title: t('app.files.unsavedFirst'),
    detail: t('app.files.unsavedFirstDetail'),
    items,
  })
  return false
}

/** Documents and their leaves follow the files of the machine that ran the operations. */
export function applyFileOperationResults(machine: string, results: readonly FileOperationResult[]): void {
  // Read before anything is relocated: the old front path is needed to tell whether the front
  // document itself has moved.
  const state = shell.getState()
  const frontPath = activeDocumentPath(state)
  const newFrontPath = frontPath && pathAfterOperations(frontPath, results)
  // To bring it in front anew would call off what the user is just opening.
  const hasFrontMoved = newFrontPath && newFrontPath !== frontPath
  // Asked again, since text may have been typed after the guard let the operations through.
  const unsaved = unsavedPaths(machine)
  const leavesUnsavedText = ({ operation: { kind, path } }: FileOperationResult) =>
    removesFilePath(kind) && unsaved.some(other => containsFilePath(path, other))
  // Only the layouts do without these results, so a leaf with unsaved text is not taken away. The
  // documents below get the full list.
  const forLayouts = results.filter(result => !leavesUnsavedText(result))
  transformDocuments(machine, layout => relocateWorkbenchItems(layout, forLayouts))
  for (const [scope, open] of documents.getState().documentsByScope) {
    if (!isScopeOfMachine(scope, machine)) continue
    const relocated = relocateDocuments(open, results)
    // With `/a/x` in front and moved to `/b/x`, the shown scope also needs its new front path.
    // Other scopes, or a front that stayed, only get their list replaced.
    if (scope === viewScope(state) && hasFrontMoved) replaceShownDocuments(relocated, newFrontPath)
    else setDocuments(scope, relocated)
  }
}

function unsavedPaths(machine: string): string[] {
  return unsavedDocuments().flatMap(({ scope, path }) => (isScopeOfMachine(scope, machine) ? path : []))
}
