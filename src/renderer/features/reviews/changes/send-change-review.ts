import {
  type ChangeReviewSession,
  changeReviewPrompt,
  EMPTY_DRAFT,
} from '../../../../domain/reviews/change-review'
import { isMissingPathError } from '../../../../domain/service/service-failures'
import { t } from '../../../../locales/i18n'
import { decodeFileText } from '../../documents/file-text'
import { queuePromptForAgent } from '../../prompts/prompt-queue'
import { changeDraft, changeReviewKey, changeReviewOf, closeChangeReview } from './change-reviews'
import { hasNothingToLose } from './comments'

/**
 * Gives the agent the comments, unless they may stand beside other lines by now. While that is found out, the user may
 * go on writing, or want it no more.
 */
export async function sendChangeReview(session: ChangeReviewSession, isWanted: () => boolean): Promise<void> {
  const { id, paneId, files } = session
  const current = await Promise.all(files.map(({ file }) => presentText(file.logicalPath)))
  if (!isWanted()) return
  const count = current.filter((text, index) => text !== files[index]!.text).length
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

/** Nothing for a file that has been deleted. Git writes the same text anew when an agent comes back from another branch. */
async function presentText(path: string): Promise<string | undefined> {
  try {
    return decodeFileText(await quilfen.openFile(path))
  } catch (failure) {
    if (isMissingPathError(failure)) return undefined
    throw failure
  }
}
