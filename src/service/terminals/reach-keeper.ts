import { setTimeout as sleep } from 'node:timers/promises'
import type { KeeperLink } from '../keeper-link'

const TRY_EVERY_MS = 50
const START_AGAIN_AFTER_MS = 500
const LONGEST_PAUSE_MS = 30_000
/** On a busy machine the first start takes its time, and is no news. */
const WORTH_TELLING_MS = 4000

/**
 * Settles with a link to the session keeper, which is started when it does not answer. A new one gives up when it
 * still meets a former one that is about to end, so it may take more than one start.
 */
export async function reachKeeper(
  connect: () => Promise<KeeperLink>,
  startKeeper: () => Promise<void>,
): Promise<KeeperLink> {
  let startAt = 0
  for (let pauseMs = START_AGAIN_AFTER_MS; ; ) {
    try {
      return await connect()
    } catch (error) {
      if (performance.now() >= startAt) {
        if (pauseMs >= WORTH_TELLING_MS) {
          console.error('The session keeper does not answer and is started again:', error)
        }
        await startKeeper().catch(reason => console.error('The session keeper cannot be started:', reason))
        startAt = performance.now() + pauseMs
        pauseMs = Math.min(pauseMs * 2, LONGEST_PAUSE_MS)
      }
      await sleep(TRY_EVERY_MS)
    }
  }
}
