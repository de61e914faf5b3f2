import { errorMessage } from '../../domain/error-message'
import { browserDied } from '../chromium/browser'
import { openWindows, pageCrashed } from './application-window'

/** What dies again this soon would keep the computer busy for nothing. */
const TOO_SOON_MS = 60_000

/** Brings back Chromium and pages that have died, once within a minute. */
export function recoverFromDeaths(launchBrowser: () => void): void {
  let lastDeath = Number.NEGATIVE_INFINITY

  const countDeath = (complaint: string) => {
    const isTooSoon = performance.now() - lastDeath < TOO_SOON_MS
    lastDeath = performance.now()
    if (isTooSoon) fail(complaint)
  }

  browserDied.on(async () => {
    countDeath('Chromium has ended twice within a minute.')
    launchBrowser()
    try {
      // A panel leaves the list instead.
      await Promise.all([...openWindows].map(window => window.relaunch()))
    } catch (error) {
      fail(errorMessage(error))
    }
  })

  pageCrashed.on(window => {
    countDeath('A page has crashed twice within a minute.')
    window.reload()
  })
}

function fail(reason: string): never {
  console.error(reason)
  process.exit(1)
}
