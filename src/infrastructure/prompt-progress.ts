import { setTimeout as sleep } from 'node:timers/promises'

const LOOK_EVERY_MS = 50
const LONGEST_MS = 4000
/** Agents take an Enter that follows faster for a part of what was pasted. */
const PAUSE_AFTER_PASTE_MS = 300

/**
 * Settles once Enter sends what was pasted into an agent: one that is still loading would read both at once. Where its
 * prompt cannot be told from all else, the pause has to do.
 */
export async function isPasteTaken(lacksPaste: () => Promise<boolean>): Promise<boolean> {
  const isTaken = await isSeenSoon(async () => !(await lacksPaste()))
  if (isTaken) await sleep(PAUSE_AFTER_PASTE_MS)
  return isTaken
}

export async function isSeenSoon(look: () => Promise<boolean>): Promise<boolean> {
  for (const until = performance.now() + LONGEST_MS; performance.now() < until; await sleep(LOOK_EVERY_MS)) {
    if (await look()) return true
  }
  return false
}
