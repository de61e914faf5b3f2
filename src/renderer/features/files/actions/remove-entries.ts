/*
 * Removes entries of the explorer once the user has agreed. The kind of removal is settled once
 * and shapes the question, the batch and the note for undo, so that all three agree. What has gone
 * is noted under the machine it was on.
 */
import { type RemovalKind, succeededOperations } from '../../../../domain/files/file-operations'
import { distinctFilePaths } from '../../../../domain/files/paths'
import { withUnseenShown } from '../../../../domain/prompts/quoted'
import { t } from '../../../../locales/i18n'
import { askToConfirm } from '../../../model/dialogs/ask-to-confirm'
import { placeOutside, realPlace } from '../../../model/folders/real-place'
import { isRemoteMachine, machineViewKey } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { stillShown } from '../../../model/state/still-shown'
import { noteFileRemoval } from './file-undo-stacks'
import { runExplorerOperations } from './run-operations'

/** Only this computer has a Trash. */
export function removalKind(): RemovalKind {
  return isRemoteMachine(shell.getState()) ? 'delete' : 'trash'
}

export async function removeEntries(selected: readonly string[]): Promise<void> {
  const paths = distinctFilePaths(selected)
  if (paths.length === 0) return
  const kind = removalKind()
  const isStillShown = stillShown('machine')
  const question =
    paths.length === 1
      ? t(`files.explorer.confirm.${kind}One`, { name: withUnseenShown(await placeOf(paths[0]!)) })
      : t(`files.explorer.confirm.${kind}Many`, { count: paths.length })
  const action = t('common.actions.delete')
  const machine = machineViewKey(shell.getState())
  // A change of machines while the place was looked up ends this without a question.
  if (!isStillShown() || !(await askToConfirm({ title: action, question, action }))) return
  const results = await runExplorerOperations(paths.map(path => ({ kind, path })))
  // Null, for a batch that has not run, counts as nothing removed. If two of three entries went,
  // only those two are noted.
  const removed = succeededOperations(results ?? []).map(({ path }) => path)
  if (removed.length > 0) noteFileRemoval(machine, { removal: kind, paths: removed })
}

async function placeOf(path: string): Promise<string> {
  // Where no link leads outside, the path is named as it was selected.
  return (await placeOutside(path, await realPlace(path))) ?? path
}
