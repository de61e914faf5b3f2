import { invalidArgument } from '../requests/failure'
import type { RequestHandlers } from '../requests/requests'
import type { Usage } from './usage'

/** Every day gets a record of its own. */
const LONGEST_RANGE_DAYS = 366

export function usageRequests(usage: Usage) {
  return {
    async getUsageSnapshot({ rangeDays, forceRefresh }) {
      if (rangeDays > LONGEST_RANGE_DAYS) {
        throw invalidArgument(`Usage is summed up for at most ${LONGEST_RANGE_DAYS} days.`)
      }
      // The limits stand in the transcripts, whose new lines are read for every answer.
      return { usageSnapshot: await usage.snapshot(rangeDays, forceRefresh ? 'everything' : 'what is new') }
    },
  } satisfies Partial<RequestHandlers>
}
