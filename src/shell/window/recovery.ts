import { setImmediate } from 'node:timers/promises'
import { errorMessage } from '../../domain/error-message'
import { browserDied } from '../chromium/browser'
import { inTime } from '../in-time'
import { leaveFolder } from '../single-instance'
import { openWindows, pageCrashed } from './application-window'

/** What fails again this soon would keep the computer busy for nothing. */
const TOO_SOON_MS = 60_000
const LONGEST_PREPARATION_MS = 3000

/**
 * Brings back Chromium and pages that have failed, each once within a minute. A Chromium that somebody has ended comes back
 * however often: `pkill chrome` is meant for the browsers of tests, and said before each of them. What fails again ends the
 * application, once the next start has been prepared for that.
 */
export function recoverFromDeaths(launchBrowser: () => void, prepareNextStart: () => Promise<void>): void {
  const lastFailures = new WeakMap<object, number>()
  let lastLaunch = 0

  const hasFailedBefore = (failed: object): boolean => {
    const isTooSoon = performance.now() - (lastFailures.get(failed) ?? Number.NEGATIVE_INFINITY) < TOO_SOON_MS
    lastFailures.set(failed, performance.now())
    return isTooSoon
  }
  const giveUp = async (reason: string) => {
    leaveFolder()
    await inTime(prepareNextStart(), LONGEST_PREPARATION_MS).catch(error =>
      console.error('The next start may fail, too:', errorMessage(error)),
    )
    fail(reason)
  }

  browserDied.on(async ({ byItself }) => {
    if (byItself && hasFailedBefore(browserDied)) return giveUp('Chromium has ended twice within a minute.')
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
    if (hasFailedBefore(window)) void giveUp('A page has crashed twice within a minute.')
    else window.reload()
  })
}

function fail(reason: string): never {
  console.error(reason)
  process.exit(1)
}
