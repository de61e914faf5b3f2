import { isInFlight, type PromptQueueItem } from '../../../domain/prompts/prompt-queue'
import { type ChangeReviewSession, hasWords } from '../../../domain/reviews/change-review'
import { readUnsentRecord, type UnsentRecord, unsentRecordText } from '../../../domain/reviews/unsent-record'
import { t } from '../../../locales/i18n'
import { isSnapshotCurrent, machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { showErrorToast } from '../../model/toasts/show-toast'
import { promptQueue } from '../prompts/prompt-queue'
import { changeReviews } from './changes/change-reviews'

const TYPING_PAUSE_MS = 400
const RETRY_AFTER_MS = 5000

/** Lets reviews and queued prompts outlast the page and the window, until their agents have them. */
export function keepUnsentRecords(): void {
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

  const takeLeft = async () => {
    const state = shell.getState()
    if (!isSnapshotCurrent(state)) return
    try {
      const left = await quilfen.takeUnsentRecords(machineId(state), [...kept.keys()])
      const records = left.map(readUnsentRecord)
      const reviews = records.flatMap(record => (record && 'review' in record ? [record.review] : []))
      const prompts = records.flatMap(record => (record && 'prompt' in record ? [record.prompt] : []))
      if (reviews.length + prompts.length === 0) return
      for (const { id } of [...reviews, ...prompts]) kept.set(id, {})
      restoreReviews(reviews)
      // Nobody types these any more.
      for (const { status, machineId, paneId } of prompts) {
        if (status === 'sending') void quilfen.endPromptTurn(machineId, paneId)
      }
      promptQueue.setState(({ items }) => ({ items: [...items, ...prompts.map(interrupted)].sort(byTurn) }))
    } catch (failure) {
      showErrorToast(t('app.errors.restoreUnsaved'), failure)
    }
  }

  changeReviews.subscribe(() => keepSoon(TYPING_PAUSE_MS))
  // One that an agent has got must not come back.
  promptQueue.subscribe(keepNow)
  addEventListener('beforeunload', keepNow)
  shell.subscribe(state => isSnapshotCurrent(state) && machineId(state), takeLeft, { fireImmediately: true })
  quilfen.onWindowClosed(takeLeft)
}

/** For a server that the user has given up with all that was written for its agents. */
export function dropUnsentOfMachine(machine: string): void {
  changeReviews.setState(({ sessions }) => ({
    sessions: sessions.filter(({ machineId }) => machineId !== machine),
  }))
  promptQueue.setState(({ items }) => ({ items: items.filter(({ machineId }) => machineId !== machine) }))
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

/** What an agent is getting or working on comes first. */
function byTurn(one: PromptQueueItem, other: PromptQueueItem): number {
  return Number(isInFlight(other)) - Number(isInFlight(one)) || one.createdAt - other.createdAt
}

/** Nobody knows how much of a prompt the agent has got that was just being typed. */
function interrupted(prompt: PromptQueueItem): PromptQueueItem {
  if (prompt.status !== 'sending') return prompt
  const error =
    'The window ended while this prompt was typed. Look into the terminal before you send it again.'
  return { ...prompt, status: 'failed', error }
}
