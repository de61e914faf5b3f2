/**
 * Runs in every document of the sites in browser panes, beside the shell's own script and in its world, where no site
 * can see it. It reports what the user does there; what scripts have made up does not count.
 */
import { HUMAN_INPUT, HUMAN_SCROLL, USER_ACTION } from '../domain/browser/page-messages'
import type { SiteShell } from '../shell/page/site-script'

declare const siteShell: SiteShell

report('wheel', HUMAN_SCROLL)
report('touchstart', HUMAN_INPUT)
for (const type of ['pointerdown', 'keydown']) report(type, USER_ACTION)

/** First of all listeners, and without holding up the page. */
function report(type: string, message: string): void {
  addEventListener(type, event => event.isTrusted && siteShell.tell(message), {
    capture: true,
    passive: true,
  })
}
