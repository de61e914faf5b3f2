import { setTimeout as sleep } from 'node:timers/promises'

const LOOK_EVERY_MS = 50
const LONGEST_MS = 4000
/** Agents take an Enter that follows faster for a part of what was pasted. */
const PAUSE_AFTER_PASTE_MS = 300
/** What the user types meanwhile is held, and they hardly notice so short a wait. */
const LONGEST_AFTER_ENTER_MS = 600
/** OpenCode loses what is typed while it turns from its start page to a new conversation. */
const PAUSE_AFTER_ORDER_MS = 400

/**
 * Settles once Enter sends what was pasted into an agent: one that is still loading would read both at once. Where its
 * prompt cannot be told from all else, the pause has to do.
 */
export async function isPasteTaken(lacksPaste: () => Promise<boolean>): Promise<boolean> {
  const isTaken = await isSeenSoon(async () => !(await lacksPaste()))
  if (isTaken) await sleep(PAUSE_AFTER_PASTE_MS)
  return isTaken
}

/** Settles once the next keys can come: some agents send those that follow Enter at once with the order. */
export async function isOrderTaken(showsEmptyPrompt: () => Promise<boolean>): Promise<boolean> {
  const isTaken = await isSeenSoon(showsEmptyPrompt, LONGEST_AFTER_ENTER_MS)
  if (isTaken) await sleep(PAUSE_AFTER_ORDER_MS)
  return isTaken
}

export async function isSeenSoon(look: () => Promise<boolean>, longestMs = LONGEST_MS): Promise<boolean> {
  for (const until = performance.now() + longestMs; performance.now() < until; await sleep(LOOK_EVERY_MS)) {
    if (await look()) return true
  }
  return false
}
