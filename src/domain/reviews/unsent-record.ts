import { parseJson } from '../parse-json'
import { isPlainRecord } from '../plain-record'
import type { PromptQueueItem } from '../prompts/prompt-queue'
import type { ChangeReviewSession } from './change-review'

/** What the user has written for an agent that has not got it yet. */
export type UnsentRecord = { review: ChangeReviewSession } | { prompt: PromptQueueItem }

/** Rises when a review or a prompt takes another form, since a window can show only what it knows. */
const FORM = 1

export function unsentRecordText(record: UnsentRecord): string {
  return JSON.stringify({ form: FORM, ...record })
}

export function machineOfRecord(record: UnsentRecord): string {
  return 'review' in record ? record.review.machineId : record.prompt.machineId
}

/** Undefined for what another version has written. */
export function readUnsentRecord(text: string): UnsentRecord | undefined {
  const stored = parseJson(text)
  return isPlainRecord(stored) && stored.form === FORM ? (stored as unknown as UnsentRecord) : undefined
}
