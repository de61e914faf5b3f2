/*
 * Undoes the newest file change of the shown machine by running the reverse operations kept for
 * it. The entry leaves the stack first. A removal is only explained, while other changes run as a
 * batch, after a question if they would remove something.
 */
import { type FileOperation, hasSucceeded, removesFilePath } from '../../../../domain/files/file-operations'
import { shownName } from '../../../../domain/files/shown-name'
import { t } from '../../../../locales/i18n'
import { askToConfirm } from '../../../model/dialogs/ask-to-confirm'
import { machineViewKey } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { showToast } from '../../../model/toasts/show-toast'
import { explorer, isChangingFiles } from '../explorer/explorer-store'
import { popFileUndo, pushFileUndo } from './file-undo-stacks'
import { removalKind } from './remove-entries'
import { runExplorerOperations } from './run-operations'

/** Takes back the newest change on the shown machine. An undo that has not run can be tried again. */
export async function undoLastFileChange(): Promise<void> {
  // The next one may be about what the last one is still moving.
  if (isChangingFiles(explorer.getState())) return
  // Kept from before the question, so that the entry returns to the stack it came from.
  const machine = machineViewKey(shell.getState())
  const entry = popFileUndo(machine)
  if (!entry) return showToast({ tone: 'info', title: t('files.explorer.undo.nothing') })
  if ('removal' in entry) {
    const items = entry.paths.map(shownName)
    return showToast({ tone: 'info', title: t(`files.explorer.undo.removed.${entry.removal}`), items })
  }

  const action = t(`files.explorer.undo.actions.${entry.action}`)
  // How to remove is decided by the shown machine: to the Trash on this computer, for good on a
  // remote one. Other operations stay as they were kept.
  const operations = entry.operations.map(
    (operation): FileOperation =>
      removesFilePath(operation.kind) ? { kind: removalKind(), path: operation.path } : operation,
  )
  const heading = {
    title: t('files.explorer.undo.failed', { action }),
    named: (name: string) => t('files.explorer.undo.failedNamed', { action, name }),
  }
  // Without an undoAction the batch is not put on the stack, so the next undo goes on to an older
  // change.
  const results = (await mayUndo(action, operations))
    ? await runExplorerOperations(operations, { heading })
    : null
  // Null means a refusal or a batch that has not run. A batch that failed in part has results, so
  // its entry stays off the stack and no success is shown.
  if (!results) pushFileUndo(machine, entry)
  else if (results.every(hasSucceeded))
    showToast({ tone: 'success', title: t('files.explorer.undo.done', { action }) })
}

/** What an action has made may hold new work by now. */
async function mayUndo(action: string, operations: readonly FileOperation[]): Promise<boolean> {
  const removals = operations.filter(({ kind }) => removesFilePath(kind))
  const [first] = removals
  if (!first) return true
  // The caller has given every removal the same kind, so the first speaks for all.
  const way = first.kind === 'trash' ? 'Trash' : 'Delete'
  const question =
    removals.length === 1
      ? t(`files.explorer.undo.confirm${way}One`, { action, name: first.path })
      : t(`files.explorer.undo.confirm${way}Many`, { action, count: removals.length })
  return askToConfirm({ title: t('main.menu.undo'), question, action: t('main.menu.undo') })
}
