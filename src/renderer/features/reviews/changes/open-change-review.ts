/*
 * Carries out an agent's request for a review: it finds the agent's pane in a fresh snapshot,
 * reads the named files one by one and hands the finished session to the review store. Requests
 * for the same pane can overlap, so each one notes its own id first and asks after the waits
 * whether it still counts. An overtaken request ends silently, without a review or an error.
 */
import { isTextType } from '../../../../domain/files/content-type'
import { childFilePath } from '../../../../domain/files/paths'
import {
  type ChangeReviewFile,
  clampChange,
  LARGEST_REVIEW,
  LARGEST_REVIEWED_FILE,
} from '../../../../domain/reviews/change-review'
import type { ChangeReviewRequest, ReviewedFile } from '../../../../domain/service/service-event'
import { findWorkspaceInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../../locales/i18n'
import { showUnasked } from '../../../model/selection/show-unasked'
import { machineId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { refreshSnapshot } from '../../../model/state/snapshot'
import { stillShown } from '../../../model/state/still-shown'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { decodeFileText } from '../../documents/file-text'
import { receiveChangeReview } from './change-reviews'

/** The last request of each pane. Only its result counts. */
const latestRequests = new Map<string, string>()

/** Shows the files that an agent wants to be looked at. Failures are shown. */
export async function openChangeReview(request: ChangeReviewRequest): Promise<void> {
  const { workspaceId, sessionTabId, paneId, title, summary } = request
  const requestId = crypto.randomUUID()
  // Must come before the first await, so that an older request for this pane sees at once that it
  // has been overtaken.
  latestRequests.set(paneId, requestId)
  const isOnSameMachine = stillShown('machine')
  const isWanted = () => latestRequests.get(paneId) === requestId && isOnSameMachine()
  try {
    const workspace = findWorkspaceInSnapshot(await refreshSnapshot(), workspaceId)
    const tab = workspace?.sessionTabs.find(({ id }) => id === sessionTabId)
    const agent = tab?.panes.find(({ id }) => id === paneId)?.agent
    if (!agent) throw new Error('The change review target is no longer available.')
    const { files, skippedFiles } = await readFiles(request.files, isWanted)
    // Reading may have stopped halfway for an overtaken request, so its files must not be shown.
    if (!isWanted()) return
    const machine = machineId(shell.getState())
    const place = { machineId: machine, workspaceId, sessionTabId, paneId, agentId: agent.id }
    const review = { ...place, requestId, title, summary, files, skippedFiles, open: true }
    await showUnasked(paneId, () => receiveChangeReview(review))
  } catch (failure) {
    if (isWanted()) showErrorToast(t('app.errors.openChangeReview'), failure)
  }
}

/** One after another, so that the limits are met in the order of the request. */
async function readFiles(requested: readonly ReviewedFile[], isWanted: () => boolean) {
  const files: ChangeReviewFile[] = []
  const skippedFiles: string[] = []
  let size = 0
  for (const { worktreePath, relativePath, changes } of requested) {
    if (!isWanted()) break
    const content = await quilfen.openFile(childFilePath(worktreePath, relativePath))
    // Checked before the size, so a large binary file is skipped and named in the review instead
    // of failing the whole request.
    if (!content.editable && !isTextType(content.contentType)) {
      skippedFiles.push(relativePath)
      continue
    }
    // A text file over the limit fails the request as a whole; it is not skipped.
    if (Number(content.size) > LARGEST_REVIEWED_FILE) {
      throw new Error(`${relativePath} exceeds the 4 MiB change-review limit.`)
    }
    // Skipped files add nothing to the total, which is checked before the text is decoded.
    size += Number(content.size)
    if (size > LARGEST_REVIEW) throw new Error(t('app.changeReview.tooLarge'))
    const text = decodeFileText(content)
    // A final line break counts as one more, empty line, as it does in the editor: 'a\nb\n' has 3
    // lines.
    const lineCount = text.split('\n').length
    const { logicalPath, revision } = content
    files.push({
      worktreePath,
      relativePath,
      changes: changes.map(change => clampChange(change, lineCount)),
      file: { logicalPath, revision },
      text,
    })
  }
  // Also reached when reading stopped before the first file, but then the caller drops the error.
  if (files.length === 0) throw new Error(t('app.changeReview.noTextFiles'))
  return { files, skippedFiles }
}
