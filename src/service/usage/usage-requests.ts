import type { RequestHandlers } from '../requests/requests'
import type { Usage } from './usage'

export function usageRequests(usage: Usage) {
  return {
    getUsageSnapshot: async ({ rangeDays, forceRefresh }) => ({
      // The limits stand in the transcripts, whose new lines are read for every answer.
      usageSnapshot: await usage.snapshot(rangeDays, forceRefresh ? 'everything' : 'what is new'),
    }),
  } satisfies Partial<RequestHandlers>
}
