import type { BrowserSessionRecord } from './browser-session'

const MOST_CLOSED = 200
/** Of all tabs together, in UTF-16 units. Their pictures make them long. */
export const LONGEST_REVIEWS = 64 * 1024 * 1024
/** Each snapshot has all addresses, of which some hold a whole program. Clients ask for one several times a second. */
const LONGEST_ADDRESSES = 1024 * 1024
/** Of open tabs alone. No snapshot may pass 16 MiB, or nobody could connect the machine any more. */
const LONGEST_SENT = 6 * 1024 * 1024

type Kept = Pick<BrowserSessionRecord, 'closed' | 'url' | 'title' | 'reviewStateJson'>

/**
 * Of too many tabs, or with too long reviews or addresses, the oldest closed ones go, which then cannot be opened again.
 * Nothing when the open ones alone are too much.
 */
export function withoutOldestClosed<Session extends Kept>(
  sessions: readonly Session[],
): Session[] | undefined {
  const closed = sessions.filter(({ closed }) => closed)
  const surplus = new Set<Session>()
  let length = reviewLength(sessions)
  let sentLength = sessions.reduce((sum, session) => sum + addressLength(session), 0)
  for (const session of closed) {
    const isShort = length <= LONGEST_REVIEWS && sentLength <= LONGEST_ADDRESSES
    if (isShort && closed.length - surplus.size <= MOST_CLOSED) break
    surplus.add(session)
    length -= session.reviewStateJson.length
    sentLength -= addressLength(session)
  }
  const isTooMuch = length > LONGEST_REVIEWS || sentLength > LONGEST_SENT
  return isTooMuch ? undefined : sessions.filter(session => !surplus.has(session))
}

function addressLength({ url, title }: Kept): number {
  return url.length + title.length
}

export function reviewLength(sessions: readonly Pick<Kept, 'reviewStateJson'>[]): number {
  return sessions.reduce((sum, { reviewStateJson }) => sum + reviewStateJson.length, 0)
}
