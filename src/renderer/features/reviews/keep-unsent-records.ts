import type { PromptQueueItem } from '../../../domain/prompts/prompt-queue'
import { type ChangeReviewSession, hasWords } from '../../../domain/reviews/change-review'
import { readUnsentRecord, type UnsentRecord, unsentRecordText } from '../../../domain/reviews/unsent-record'
import { t } from '../../../locales/i18n'
import { showErrorToast } from '../../model/toasts/show-toast'
import { promptQueue } from '../prompts/prompt-queue'
import { changeReviews } from './changes/change-reviews'

const TYPING_PAUSE_MS = 400
const RETRY_AFTER_MS = 5000

/** Lets reviews and queued prompts outlast the page, until their agents have them. */
export async function keepUnsentRecords(): Promise<void> {
  /** By id, what the core has of them. */
  const kept = new Map<string, object>()
  let timer: ReturnType<typeof setTimeout> | undefined
  let isFailing = false

  const keep = async (id: string, item: object, record: UnsentRecord) => {
    kept.set(id, item)
    try {
      await quilfen.keepUnsentRecord(id, unsentRecordText(record))
      isFailing = false
    } catch (failure) {
      if (kept.get(id) === item) kept.set(id, {})
      if (!isFailing) showErrorToast(t('app.errors.saveRecovery'), failure)
      isFailing = true
      keepSoon(RETRY_AFTER_MS)
    }
  }
  const keepNow = () => {
    clearTimeout(timer)
    const reviews = changeReviews.getState().sessions.map(review => ({ item: review, record: { review } }))
    const prompts = promptQueue.getState().items.map(prompt => ({ item: prompt, record: { prompt } }))
    const present = [...reviews, ...prompts]
    for (const { item, record } of present) {
      if (kept.get(item.id) !== item) void keep(item.id, item, record)
    }
    for (const id of kept.keys()) {
      if (present.some(({ item }) => item.id === id)) continue
      kept.delete(id)
      quilfen.forgetUnsentRecord(id).catch(reportError)
    }
  }
  const keepSoon = (milliseconds: number) => {
    clearTimeout(timer)
    timer = setTimeout(keepNow, milliseconds)
  }

  const records = (await quilfen.takeUnsentRecords()).map(readUnsentRecord)
  const reviews = records.flatMap(record => (record && 'review' in record ? [record.review] : []))
  const prompts = records.flatMap(record => (record && 'prompt' in record ? [record.prompt] : []))
  for (const { id } of [...reviews, ...prompts]) kept.set(id, {})
  restoreReviews(reviews)
  promptQueue.setState(({ items }) => ({ items: [...prompts.sort(byAge).map(interrupted), ...items] }))

  changeReviews.subscribe(() => keepSoon(TYPING_PAUSE_MS))
  // One that an agent has got must not come back.
  promptQueue.subscribe(keepNow)
  addEventListener('beforeunload', keepNow)
  keepNow()
}

/** Several windows may have had the same review. Only what somebody has written there is worth a second one. */
function restoreReviews(restored: readonly ChangeReviewSession[]): void {
  const isFirst = ({ paneId }: ChangeReviewSession, index: number, all: readonly ChangeReviewSession[]) =>
    all.findIndex(other => other.paneId === paneId) === index
  changeReviews.setState(({ sessions }) => ({
    sessions: [
      ...sessions,
      ...restored.filter(({ draft }) => hasWords(draft)),
      ...restored.filter(({ draft }) => !hasWords(draft)),
    ].filter((review, index, all) => hasWords(review.draft) || isFirst(review, index, all)),
  }))
}

function byAge(one: PromptQueueItem, other: PromptQueueItem): number {
  return one.createdAt - other.createdAt
}

/** Nobody knows how much of a prompt the agent has got that was just being typed. */
function interrupted(prompt: PromptQueueItem): PromptQueueItem {
  if (prompt.status !== 'sending') return prompt
  const error =
    'The window ended while this prompt was typed. Look into the terminal before you send it again.'
  return { ...prompt, status: 'failed', error }
}
