import { containsFilePath, distinctFilePaths } from '../../../../domain/files/paths'
import {
  type ConflictChoice,
  type TransferPlan,
  transferOperations,
  transferPlan,
} from '../../../../domain/files/transfer-plan'
import { t } from '../../../../locales/i18n'
import { stillShown } from '../../../model/state/still-shown'
import { showErrorToast, showToast } from '../../../model/toasts/show-toast'
import { explorerRows } from '../explorer/explorer-rows'
import { explorer } from '../explorer/explorer-store'
import { failureHeading } from './failure-toast'
import { pastableFiles } from './file-clipboard'
import { removalKind } from './remove-entries'
import { runExplorerOperations } from './run-operations'

/** Moves or copies entries into a folder. Where their names are taken there, the user is asked first. */
export async function planTransfer(
  kind: TransferPlan['kind'],
  selected: readonly string[],
  directory: string,
): Promise<void> {
  const paths = distinctFilePaths(selected)
  if (paths.some(path => containsFilePath(path, directory))) {
    return showToast({ tone: 'warning', title: t('files.explorer.intoItself') })
  }
  const isStillShown = stillShown('machine')
  const shown = new Map(explorerRows(explorer.getState()).map(({ entry }) => [entry.path, entry]))
  const describe = async (source: string) => {
    const { isDirectory } = shown.get(source) ?? (await quilfen.statPath(source))
    return { source, isDirectory }
  }
  try {
    const [{ entries }, sources] = await Promise.all([
      quilfen.listDirectory(directory),
      Promise.all(paths.map(describe)),
    ])
    if (!isStillShown()) return
    const plan = transferPlan(kind, sources, directory, new Set(entries.map(({ name }) => name)))
    if (plan.conflicts.length > 0) explorer.setState({ conflictPlan: plan })
    else await applyConflictChoice(plan, 'keep')
  } catch (failure) {
    showErrorToast(failureHeading(kind).title, failure)
  }
}

export async function applyConflictChoice(plan: TransferPlan, choice: ConflictChoice): Promise<void> {
  explorer.setState({ conflictPlan: null })
  await runExplorerOperations(transferOperations(plan, choice, removalKind()), { undoAction: plan.kind })
}

export async function pasteFileClipboard(directory: string): Promise<void> {
  const clipboard = pastableFiles()
  if (clipboard && !explorer.getState().runningBatchId)
    await planTransfer(clipboard.kind, clipboard.paths, directory)
}
