import { setImmediate } from 'node:timers/promises'
import { errorMessage } from '../../domain/error-message'
import { browserDied } from '../chromium/browser'
import { openWindows, pageCrashed } from './application-window'

/** What fails again this soon would keep the computer busy for nothing. */
const TOO_SOON_MS = 60_000

/**
 * Brings back Chromium and pages that have failed, each once within a minute. A Chromium that somebody has ended comes back
 * however often: `pkill chrome` is meant for the browsers of tests, and said before each of them.
 */
export function recoverFromDeaths(launchBrowser: () => void): void {
  const lastFailures = new WeakMap<object, number>()
  let lastLaunch = 0

  const countFailure = (of: object, complaint: string) => {
    const isTooSoon = performance.now() - (lastFailures.get(of) ?? Number.NEGATIVE_INFINITY) < TOO_SOON_MS
    lastFailures.set(of, performance.now())
    if (isTooSoon) fail(complaint)
  }

  browserDied.on(async ({ byItself }) => {
    if (byItself) countFailure(browserDied, 'Chromium has ended twice within a minute.')
    const launch = ++lastLaunch
    launchBrowser()
    try {
      for (const window of [...openWindows]) {
        // A panel leaves the list instead.
        await window.relaunch()
        if (launch !== lastLaunch) return
      }
    } catch (error) {
      // Chromium may have ended again, which is told after all that it leaves unanswered.
      await setImmediate()
      if (launch === lastLaunch) fail(errorMessage(error))
    }
  })

  pageCrashed.on(window => {
    countFailure(window, 'A page has crashed twice within a minute.')
    window.reload()
  })
}

function fail(reason: string): never {
  console.error(reason)
  process.exit(1)
}
