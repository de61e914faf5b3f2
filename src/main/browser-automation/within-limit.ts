import { NO_ANSWER } from '../../domain/browser-automation/browser-command'
import { inTime } from '../../shell/in-time'

/** A page with an endless script answers nothing. */
const PAGE_LIMIT_MS = 10_000

/** Rejects when a page does not answer in time. */
export async function withinLimit<Value>(answer: Promise<Value>, limitMs = PAGE_LIMIT_MS): Promise<Value> {
  const result = await inTime(
    answer.then(value => ({ value })),
    limitMs,
  )
  if (!result) throw new Error(NO_ANSWER)
  return result.value
}
