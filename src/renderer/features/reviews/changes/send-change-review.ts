import {
  type ChangeReviewSession,
  changeReviewPrompt,
  EMPTY_DRAFT,
} from '../../../../domain/reviews/change-review'
import { isMissingPathError } from '../../../../domain/service/service-failures'
import { t } from '../../../../locales/i18n'
import { queuePromptForAgent } from '../../prompts/prompt-queue'
import { changeDraft, changeReviewKey, changeReviewOf, closeChangeReview } from './change-reviews'
import { hasNothingToLose } from './comments'

/**
 * Gives the agent the comments, unless they may stand beside other lines by now. While that is found out, the user may
 * go on writing, or want it no more.
 */
export async function sendChangeReview(session: ChangeReviewSession, isWanted: () => boolean): Promise<void> {
  const { id, paneId, files } = session
  const current = await Promise.all(files.map(({ file }) => presentRevision(file.logicalPath)))
  if (!isWanted()) return
  const count = current.filter((revision, index) => revision !== files[index]!.file.revision).length
  if (count > 0) throw new Error(t('files.changeReview.stale', { count }))
  const { draft } = changeReviewOf(changeReviewKey(id)) ?? session
  queuePromptForAgent(paneId, changeReviewPrompt(session, draft.comments, draft.note), [], {
    review: { id, draft },
  })
  // A comment that is still being written stays.
  const composer = hasNothingToLose(draft) ? null : draft.composer
  changeDraft(id, { ...EMPTY_DRAFT, composer })
  if (!composer) closeChangeReview(id)
}

/** Nothing for a file that has been deleted. */
async function presentRevision(path: string): Promise<string | undefined> {
  try {
    return (await quilfen.openFile(path)).revision
  } catch (failure) {
    if (isMissingPathError(failure)) return undefined
    throw failure
  }
}
