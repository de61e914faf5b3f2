/*
 * Moves, copies and pastes entries into a folder. planTransfer reads the folder's names and where
 * links lead, and makes a plan of them. Without conflicts the plan runs at once; otherwise it
 * waits in the explorer store's conflictPlan until applyConflictChoice gets the user's choice.
 * Both ways end in runExplorerOperations, with the plan's kind as the undo action.
 */
import { containsFilePath, distinctFilePaths, parentFolderPath } from '../../../../domain/files/paths'
import {
  type ConflictChoice,
  type Transfer,
  type TransferPlan,
  transferOperations,
  transferPlan,
} from '../../../../domain/files/transfer-plan'
import { t } from '../../../../locales/i18n'
import { stillShown } from '../../../model/state/still-shown'
import { showErrorToast, showToast } from '../../../model/toasts/show-toast'
import { explorerRows } from '../explorer/explorer-rows'
import { explorer, isChangingFiles } from '../explorer/explorer-store'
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
  // Moving /a into /a/b is refused before anything is read, and one such path stops the whole
  // selection.
  if (paths.some(path => containsFilePath(path, directory))) {
    return showToast({ tone: 'warning', title: t('files.explorer.intoItself') })
  }
  const isStillShown = stillShown('machine')
  try {
    // None of the three reads needs another's answer, so they run together. If one fails, no plan
    // is made.
    const [{ entries }, resolvedPath, sources] = await Promise.all([
      quilfen.listDirectory(directory),
      resolveLinks(directory),
      describeSources(paths),
    ])
    if (!isStillShown()) return
    const names = new Set(entries.map(({ name }) => name))
    const plan = transferPlan(kind, sources, { path: directory, resolvedPath, names })
    if (plan.conflicts.length > 0) explorer.setState({ conflictPlan: plan })
    else await applyConflictChoice(plan, 'keep')
  } catch (failure) {
    showErrorToast(failureHeading(kind).title, failure)
  }
}

export async function applyConflictChoice(plan: TransferPlan, choice: ConflictChoice): Promise<void> {
  // Cleared first, so the question is gone while the batch runs.
  explorer.setState({ conflictPlan: null })
  await runExplorerOperations(transferOperations(plan, choice, removalKind()), { undoAction: plan.kind })
}

export async function pasteFileClipboard(directory: string): Promise<void> {
  const clipboard = pastableFiles()
  // With no files to paste, or while a batch runs, a paste does nothing.
  if (clipboard && !isChangingFiles(explorer.getState()))
    await planTransfer(clipboard.kind, clipboard.paths, directory)
}

/** Links give one entry several paths, and Replace must know a source under each of them. */
async function describeSources(paths: readonly string[]): Promise<Transfer[]> {
  // Entries on show need no stat of their own. Others, such as those from a folder that was left,
  // are asked for.
  const shown = new Map(explorerRows(explorer.getState()).map(({ entry }) => [entry.path, entry]))
  // Each parent is resolved once: /a/x, /a/y and /b/z take two lookups.
  const folders = [...new Set(paths.map(parentFolderPath))]
  const resolved = new Map(
    await Promise.all(folders.map(async folder => [folder, await resolveLinks(folder)] as const)),
  )
  return Promise.all(
    paths.map(async source => {
      const { isDirectory, isSymlink } = shown.get(source) ?? (await quilfen.statPath(source))
      const leadsTo = isSymlink ? await resolveLinks(source) : undefined
      return { source, isDirectory, resolvedFolder: resolved.get(parentFolderPath(source))!, leadsTo }
    }),
  )
}

async function resolveLinks(path: string): Promise<string> {
  return (await quilfen.statPath(path)).resolvedPath || path
}
