import { setTimeout as sleep } from 'node:timers/promises'
import { STOPPED_DURING } from '../../domain/browser-automation/browser-command'
import type { PageNavigated, PageSettleState } from '../../domain/browser-automation/page-observation'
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
 * Waits until the page has become quiet. True when it was given up on while it loads. Where an answer is awaited, a
 * page that has not changed at all may only be asking its server.
 */
export async function settleBrowserPage(
  { page }: DrivenPage,
  evaluate: EvaluatePage,
  isAnswerAwaited = false,
): Promise<boolean> {
  const start = Date.now()
  for (;;) {
    const state = await evaluate<PageSettleState | PageNavigated>({ action: 'settle' })
    if ('navigated' in state) return false
    if (state.hasMissed) throw new Error(MISSED)
    const isLoading = state.busy || page.state.loading
    const now = Date.now()
    const isQuiet = !isLoading && now - Math.max(start, state.lastMutation) >= SETTLE_QUIET_MS
    if (isQuiet && (state.mutations > 0 || !isAnswerAwaited)) return false
    if (now - start >= (isLoading ? NAVIGATION_WAIT_MS : SETTLE_MAX_MS)) return isLoading
    await sleep(POLL_MS)
  }
}
