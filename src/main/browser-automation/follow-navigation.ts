import { setTimeout as sleep } from 'node:timers/promises'
import type { BrowserPage } from '../../shell/browser-page'
import { NAVIGATION_WAIT_MS, POLL_MS } from './settle-browser-page'

/** Follows whether a page goes to a new document. */
export interface FollowedNavigation {
  readonly hasStarted: boolean
  /** Answers a wait for the end of the load. Used again, it has what is left of its time. */
  limitedWait(requireActive: () => void): () => Promise<void>
  stop(): void
}

export function followNavigation(page: BrowserPage): FollowedNavigation {
  let hasStarted = false
  let isUnderWay = false
  const stop = page.events(event => {
    if (event.type === 'starts') {
      hasStarted = true
      isUnderWay = true
    } else if (event.type === 'loading' && !event.on) isUnderWay = false
  })
  return {
    get hasStarted() {
      return hasStarted
    },
    limitedWait(requireActive) {
      const end = Date.now() + NAVIGATION_WAIT_MS
      return async () => {
        while (isUnderWay && Date.now() < end) {
          requireActive()
          await sleep(POLL_MS)
        }
      }
    },
    stop,
  }
}
