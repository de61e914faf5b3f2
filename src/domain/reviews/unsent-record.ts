import { hasComments, readBrowserReview } from '../browser/browser-review'
import { parseJson } from '../parse-json'
import { isPlainRecord } from '../plain-record'
import { type PromptQueueItem, promptTitle } from '../prompts/prompt-queue'
import { type ChangeReviewSession, hasWords } from './change-review'

/** What the user has written for an agent that has not got it yet. */
export type UnsentRecord = { review: ChangeReviewSession } | { prompt: PromptQueueItem } | UnsavedPageReview

/** Comments on a web page that its machine does not have yet. */
export interface UnsavedPageReview {
  id: string
  machineId: string
  browserId: string
  title: string
  reviewStateJson: string
}

/** Rises when a review or a prompt takes another form, since a window can show only what it knows. */
const FORM = 1

export function unsentRecordText(record: UnsentRecord): string {
  return JSON.stringify({ form: FORM, ...record })
}

/** What it is called in a question. Undefined when the user has written nothing there. */
export function titleOfRecord(record: UnsentRecord): string | undefined {
  if ('prompt' in record) return promptTitle(record.prompt.payload)
  if ('browserId' in record)
    return hasComments(readBrowserReview(record.reviewStateJson)) ? record.title : undefined
  return hasWords(record.review.draft) ? record.review.title : undefined
}

export function machineOfRecord(record: UnsentRecord): string {
  if ('browserId' in record) return record.machineId
  return 'review' in record ? record.review.machineId : record.prompt.machineId
}

/** Undefined for what another version has written. */
export function readUnsentRecord(text: string): UnsentRecord | undefined {
  const stored = parseJson(text)
  return isPlainRecord(stored) && stored.form === FORM ? (stored as unknown as UnsentRecord) : undefined
}
