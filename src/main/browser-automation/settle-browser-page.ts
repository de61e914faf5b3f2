import { setTimeout as sleep } from 'node:timers/promises'
import { STOPPED_DURING } from '../../domain/browser-automation/browser-command'
import type { PageNavigated, PageSettleState } from '../../domain/browser-automation/page-observation'
import { holdBrowserDiagnostics } from './browser-page-diagnostics'
import type { EvaluatePage } from './browser-page-evaluator'
import { type DrivenPage, requireActive } from './driven-page'

/** Without a change for so long a page is quiet. */
export const SETTLE_QUIET_MS = 300
export const SETTLE_MAX_MS = 1500
export const NAVIGATION_WAIT_MS = 8000
export const POLL_MS = 25
const MISSED = 'Something else has come to that place, and was not pressed. Inspect the page again.'

/** Waits until the page has nothing more to load, or until that time. */
export async function untilLoaded(driven: DrivenPage, end: number): Promise<void> {
  while (driven.page.state.loading && Date.now() < end) {
    requireActive(driven, STOPPED_DURING)
    await sleep(POLL_MS)
  }
}

/**
 * Waits until the page has become quiet, and has heard from its server how that has taken what was sent since the given
 * time: many pages tell of a refusal for a few seconds only. True when it was given up on while it loads. After a press,
 * a page that has not changed at all may still be about to.
 */
export async function settleBrowserPage(
  { page }: DrivenPage,
  evaluate: EvaluatePage,
  since: number,
  isPressed = false,
): Promise<boolean> {
  const start = Date.now()
  const { isAsking, isSending, release } = holdBrowserDiagnostics(page)
  try {
    for (let loadedUntil = start, askedUntil = start; ; await sleep(POLL_MS)) {
      const state = await evaluate<PageSettleState | PageNavigated>({ action: 'settle' })
      if ('navigated' in state) return false
      if (state.hasMissed) throw new Error(MISSED)
      const isLoading = state.busy || page.state.loading || isSending(since)
      const now = Date.now()
      if (isLoading) loadedUntil = now
      if (isLoading || isAsking(since)) askedUntil = now
      const isQuiet = now - Math.max(askedUntil, state.lastMutation) >= SETTLE_QUIET_MS
      if (isQuiet && (state.mutations > 0 || !isPressed)) return false
      if (isLoading ? now - start >= NAVIGATION_WAIT_MS : now - loadedUntil >= SETTLE_MAX_MS) return isLoading
    }
  } finally {
    release()
  }
}
