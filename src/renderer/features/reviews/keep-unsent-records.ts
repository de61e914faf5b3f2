import { readBrowserReview } from '../../../domain/browser/browser-review'
import { isInFlight, type PromptQueueItem } from '../../../domain/prompts/prompt-queue'
import { type ChangeReviewSession, hasWords, isOfSamePane } from '../../../domain/reviews/change-review'
import {
  readUnsentRecord,
  type UnsavedPageReview,
  type UnsentRecord,
  unsentRecordText,
} from '../../../domain/reviews/unsent-record'
import { t } from '../../../locales/i18n'
import { JournalWriter } from '../../model/journals/journal-writer'
import { isSnapshotCurrent, machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { showErrorToast } from '../../model/toasts/show-toast'
import { returnToPage } from '../browser/review/return-to-page'
import { browserTabs, dropBrowserEditsOfMachine, tabsWithUnsavedReview } from '../browser/tabs/browser-tabs'
import { promptQueue } from '../prompts/prompt-queue'
import { changeReviews } from './changes/change-reviews'

const journal = new JournalWriter<UnsentRecord>({
  unsaved: () =>
    new Map<string, UnsentRecord>([
      ...changeReviews.getState().sessions.map(review => [review.id, { review }] as const),
      ...promptQueue.getState().items.map(prompt => [prompt.id, { prompt }] as const),
      ...unsavedPageReviews().map(review => [review.id, review] as const),
    ]),
  keep: (id, record) => quilfen.keepUnsentRecord(id, unsentRecordText(record)),
  forget: id => quilfen.forgetUnsentRecord(id),
})

/** Lets reviews and queued prompts outlast the page and the window, until their agents have them. */
export function keepUnsentRecords(): void {
  journal.follow(changeReviews)
  journal.follow(browserTabs)
  // One that an agent has got must not come back.
  promptQueue.subscribe(journal.write)
  shell.subscribe(state => isSnapshotCurrent(state) && machineId(state), takeLeft, { fireImmediately: true })
  quilfen.onWindowClosed(takeLeft)
}

/** For a server that the user has given up with all that was written for its agents. */
export function dropUnsentOfMachine(machine: string): void {
  dropBrowserEditsOfMachine(machine)
  changeReviews.setState(({ sessions }) => ({
    sessions: sessions.filter(({ machineId }) => machineId !== machine),
  }))
  promptQueue.setState(({ items }) => ({ items: items.filter(({ machineId }) => machineId !== machine) }))
}

/** The ids of the records, by those of the machines and tabs. Another window may write on the same page. */
const pageReviewIds = new Map<string, string>()

function unsavedPageReviews(): UnsavedPageReview[] {
  return tabsWithUnsavedReview().map(({ machineId, record }) => {
    const { id: browserId, title, reviewStateJson } = record
    const tab = `${machineId} ${browserId}`
    const id = pageReviewIds.get(tab) ?? crypto.randomUUID()
    pageReviewIds.set(tab, id)
    return { id, machineId, browserId, title, reviewStateJson }
  })
}

async function takeLeft(): Promise<void> {
  const state = shell.getState()
  if (!isSnapshotCurrent(state)) return
  try {
    const left = await quilfen.takeUnsentRecords(machineId(state), journal.keys())
    const records = left.map(readUnsentRecord).filter(record => record !== undefined)
    if (records.length === 0) return
    const reviews = records.flatMap(record => ('review' in record ? [record.review] : []))
    const prompts = records.flatMap(record => ('prompt' in record ? [record.prompt] : []))
    for (const review of reviews) journal.adopt(review.id, { review })
    restoreReviews(reviews)
    // Nobody types these any more.
    for (const { status, machineId, paneId } of prompts) {
      if (status === 'sending') void quilfen.endPromptTurn(machineId, paneId)
    }
    for (const prompt of prompts) journal.adopt(prompt.id, { prompt })
    promptQueue.setState(({ items }) => ({ items: [...items, ...prompts.map(interrupted)].sort(byTurn) }))
    for (const record of records) if ('browserId' in record) await restorePageReview(record)
  } catch (failure) {
    showErrorToast(t('app.errors.restoreUnsaved'), failure)
  }
}

/** The old record goes once the tab's new one is written, or its machine has the comments. */
async function restorePageReview(record: UnsavedPageReview): Promise<void> {
  if (!(await returnToPage(record.browserId, readBrowserReview(record.reviewStateJson)))) return
  journal.adopt(record.id, record)
  journal.write()
}

/** Several windows may have had the same review. Only what somebody has written there is worth a second one. */
function restoreReviews(restored: readonly ChangeReviewSession[]): void {
  const isFirst = (review: ChangeReviewSession, index: number, all: readonly ChangeReviewSession[]) =>
    all.findIndex(other => isOfSamePane(other, review)) === index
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
