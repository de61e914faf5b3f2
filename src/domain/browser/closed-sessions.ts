import type { BrowserSessionRecord } from './browser-session'

const MOST_CLOSED = 200
/** Of all tabs together, in UTF-16 units. Their pictures make them long. */
export const LONGEST_REVIEWS = 64 * 1024 * 1024

type Kept = Pick<BrowserSessionRecord, 'closed' | 'reviewStateJson'>

/**
 * Of too many tabs, or with too long reviews, the oldest closed ones go, which then cannot be opened again. Nothing when
 * the open ones alone are too much.
 */
export function withoutOldestClosed<Session extends Kept>(
  sessions: readonly Session[],
): Session[] | undefined {
  const closed = sessions.filter(({ closed }) => closed)
  const surplus = new Set<Session>()
  let length = reviewLength(sessions)
  for (const session of closed) {
    if (length <= LONGEST_REVIEWS && closed.length - surplus.size <= MOST_CLOSED) break
    surplus.add(session)
    length -= session.reviewStateJson.length
  }
  return length > LONGEST_REVIEWS ? undefined : sessions.filter(session => !surplus.has(session))
}

export function reviewLength(sessions: readonly Pick<Kept, 'reviewStateJson'>[]): number {
  return sessions.reduce((sum, { reviewStateJson }) => sum + reviewStateJson.length, 0)
}
