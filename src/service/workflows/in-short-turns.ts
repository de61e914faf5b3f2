import { setImmediate as othersHadTheirTurn } from 'node:timers/promises'

const TURN_MS = 4

/**
 * For thousands of small pieces of work, such as reading files that are in memory mostly. Waiting for each would take
 * several times as long, and doing all at once would keep everybody else waiting.
 */
export async function inShortTurns<Item>(
  items: Iterable<Item>,
  perform: (item: Item) => void,
): Promise<void> {
  let endsAt = performance.now() + TURN_MS
  for (const item of items) {
    perform(item)
    if (performance.now() < endsAt) continue
    await othersHadTheirTurn()
    endsAt = performance.now() + TURN_MS
  }
}
