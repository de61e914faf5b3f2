import {
  type FileOperation,
  type FileOperationResult,
  hasSucceeded,
  placeAfter,
  succeededOperations,
  undoFileOperations,
} from '../../../../domain/files/file-operations'
import { t } from '../../../../locales/i18n'
import { machineId, machineViewKey } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { stillShown } from '../../../model/state/still-shown'
import { showErrorToast, showToast } from '../../../model/toasts/show-toast'
import { applyFileOperationResults, guardFileOperations } from '../../documents/file-operations'
import { openDocument } from '../../documents/open-document'
import { explorer, stillChosen } from '../explorer/explorer-store'
import { refreshExplorer } from '../explorer/listings'
import { applyResults } from '../explorer/navigate'
import { showEntry } from '../explorer/reveal'
import { type FailureHeading, fileOperationFailureToast } from './failure-toast'
import { forgetMovedPaths } from './file-clipboard'
import { type FileUndoAction, pushFileUndo } from './file-undo-stacks'

interface ExplorerRunOptions {
  heading?: FailureHeading
  /** Without it the batch cannot be undone. */
  undoAction?: FileUndoAction
  /** The entry to select afterwards. */
  reveal?: string
  /** Told whether the new file shows, for whoever holds what is typed until then. */
  onOpened?: (isOpen: boolean) => void
}

/** Runs one batch on the shown machine, and shows what became of it. Null when it has not run. */
export async function runExplorerOperations(
  operations: readonly FileOperation[],
  options: ExplorerRunOptions = {},
): Promise<FileOperationResult[] | null> {
  if (operations.length === 0 || !guardFileOperations(operations)) return null
  const machine = machineId(shell.getState())
  const undoKey = machineViewKey(shell.getState())
  const isStillShown = stillShown('machine')
  const id = crypto.randomUUID()
  const isStillChosen = stillChosen()
  explorer.setState(({ runningBatchIds }) => ({ runningBatchIds: [...runningBatchIds, id], menu: null }))
  try {
    const results = await quilfen.runFileOperations(id, operations)
    // The selection first, which would let go of a moved document as of a closed one.
    if (isStillShown()) applyResults(results)
    applyFileOperationResults(machine, results)
    reportFailures(results, options, isStillShown)
    const undo = undoFileOperations(results)
    if (undo && options.undoAction) pushFileUndo(undoKey, { action: options.undoAction, operations: undo })
    if (isStillShown()) await showOutcome(results, options, isStillChosen)
    return results
  } catch (failure) {
    showErrorToast(options.heading?.title ?? t('files.explorer.failure.change'), failure)
    return null
  } finally {
    explorer.setState(({ runningBatchIds }) => ({
      runningBatchIds: runningBatchIds.filter(other => other !== id),
    }))
  }
}

export function cancelRemainingOperations(): void {
  for (const id of explorer.getState().runningBatchIds) void quilfen.cancelFileOperations(id)
}

function reportFailures(
  results: FileOperationResult[],
  options: ExplorerRunOptions,
  isStillShown: () => boolean,
): void {
  const toast = fileOperationFailureToast(results, options.heading)
  if (!toast) return
  const undone = results.filter(result => !hasSucceeded(result))
  const operations = undone.map(({ operation }) => operation)
  const retry = {
    label: t('common.actions.retry'),
    // The toast outlasts a change of machines, where the same paths are other files.
    run: () => isStillShown() && void runExplorerOperations(operations, options),
  }
  const mayGoBetter = undone.some(({ error = '' }) => !/exists/i.test(error))
  showToast({ ...toast, action: mayGoBetter ? retry : undefined })
}

async function showOutcome(
  results: FileOperationResult[],
  { reveal: revealed, onOpened }: ExplorerRunOptions,
  isStillChosen: () => boolean,
): Promise<void> {
  const isStillShown = stillShown('machine')
  const done = succeededOperations(results)
  const newFile = done.find(({ kind }) => kind === 'create-file')
  const opening = newFile && openDocument(newFile.path, { isTypedFor: onOpened !== undefined }).then(onOpened)
  forgetMovedPaths(new Set(done.filter(({ kind }) => kind === 'move').map(({ path }) => path)))
  await refreshExplorer()
  if (revealed && isStillShown() && isStillChosen() && done.map(placeAfter).includes(revealed)) {
    // The change is made, whether or not its folder can be listed.
    await showEntry(revealed).catch(() => {})
  }
  // Its folder may be listed before it is read.
  if (onOpened) await opening
}
