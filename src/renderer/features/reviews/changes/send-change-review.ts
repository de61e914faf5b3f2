import {
  type ChangeReviewSession,
  changeReviewPrompt,
  EMPTY_DRAFT,
} from '../../../../domain/reviews/change-review'
import { t } from '../../../../locales/i18n'
import { queuePromptForAgent } from '../../prompts/prompt-queue'
import { changeDraft, closeChangeReview } from './change-reviews'

/** Gives the agent the comments, unless they may stand beside other lines by now. */
export async function sendChangeReview(session: ChangeReviewSession): Promise<void> {
  const { id, paneId, files, draft } = session
  const current = await Promise.all(files.map(({ file }) => quilfen.openFile(file.logicalPath)))
  const count = current.filter(({ revision }, index) => revision !== files[index]!.file.revision).length
  if (count > 0) throw new Error(t('files.changeReview.stale', { count }))
  queuePromptForAgent(paneId, changeReviewPrompt(session, draft.comments, draft.note))
  changeDraft(id, EMPTY_DRAFT)
  closeChangeReview(id)
}
