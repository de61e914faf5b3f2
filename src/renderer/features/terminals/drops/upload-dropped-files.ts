/*
 * Takes dropped files to a remote machine and gives their paths there. Folders are sorted out
 * first with a warning, then the question slot is asked for a place, and only after an answer is a
 * temporary folder made or a file sent. A refusal, a failure or a closed pane all end in an empty
 * list, so the caller has nothing to type.
 */
import { shownName } from '../../../../domain/files/shown-name'
import { isCanceledTransferError } from '../../../../domain/service/service-failures'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../../locales/i18n'
import type { DroppedFileItem } from '../../../kit/drags/dropped-files'
import { questionSlot } from '../../../model/dialogs/question-slot'
import { answerAfterTyping } from '../../../model/selection/typing-pause'
import { shell } from '../../../model/state/shell-store'
import { showErrorToast, showToast } from '../../../model/toasts/show-toast'

export interface DropUploadQuestion {
  uploads: string[]
  /**
   * Undefined when the pane is not found or its folder is not an absolute path.
   */
  paneFolder: string | undefined
}

/** Without a place nothing is uploaded. */
export const dropUploadQuestion = questionSlot<DropUploadQuestion, 'pane' | 'temporary' | null>(null)

/** Asks where the files are to go, and gives the paths that they have there. None when that fails or is canceled. */
export async function uploadDroppedFiles(
  items: readonly DroppedFileItem[],
  paneId: string,
  paneClosed: AbortSignal,
): Promise<string[]> {
  const uploads = items.filter(({ isDirectory }) => !isDirectory).map(({ localPath }) => localPath)
  // Comes before the early return, so that a drop of nothing but folders is explained too.
  warnOfFolders(items.filter(({ isDirectory }) => isDirectory))
  if (uploads.length === 0) return []

  const cwd = findPaneInSnapshot(shell.getState().snapshot, paneId)?.pane.cwd
  const paneFolder = cwd?.startsWith('/') ? cwd : undefined
  const place = await askForPlace({ uploads, paneFolder }, paneClosed)
  if (!place) return []
  try {
    const folder = place === 'pane' && paneFolder ? paneFolder : await quilfen.createDroppedFileFolder()
    // The window may show another machine by now.
    if (paneClosed.aborted) return []
    return (await answerAfterTyping(quilfen.uploadLocalFiles(folder, uploads))).uploadedPaths
  } catch (failure) {
    // A canceled transfer ends without an error message.
    if (!isCanceledTransferError(failure)) showErrorToast(t('shell.terminal.dropUpload.failed'), failure)
    return []
  }
}

/**
 * Closing the pane refuses the open question, so the wait ends. The listener goes once there is an
 * answer; otherwise closing this pane later could refuse a question about another one. A signal
 * aborted beforehand would not fire, but `droppedPaths` checks that just before, with no wait in
 * between.
 */
async function askForPlace(question: DropUploadQuestion, paneClosed: AbortSignal) {
  const cancel = () => dropUploadQuestion.refuse()
  paneClosed.addEventListener('abort', cancel)
  const place = await dropUploadQuestion.ask(question)
  paneClosed.removeEventListener('abort', cancel)
  return place
}

function warnOfFolders(folders: DroppedFileItem[]): void {
  if (folders.length === 0) return
  showToast({
    tone: 'warning',
    title: t('shell.terminal.dropUpload.foldersSkipped', { count: folders.length }),
    detail: t('shell.terminal.dropUpload.foldersSkippedDetail'),
    items: folders.map(({ localPath }) => shownName(localPath)),
  })
}
