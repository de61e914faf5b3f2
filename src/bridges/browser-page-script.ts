/**
 * Runs in every document of the sites in browser panes, beside the shell's own script and in its world, where no site
 * can see it. It reports what the user does there; what scripts have made up does not count.
 */

import { USER_ACTION } from '../domain/browser/page-messages'
import { isBrowserChallengeFrame } from '../domain/browser-automation/challenge-frames'
import { PASSWORD_MEMORY_PRESET } from '../domain/browser-automation/page-names'
import type { SiteShell } from '../shell/page/site-script'
import { reportLogins } from './browser-page/report-logins'
import { reportSwipes } from './browser-page/report-swipes'
import { reportZoom } from './browser-page/report-zoom'
import { rememberPasswords } from './password-memory'

declare const siteShell: SiteShell

// Bot checks are between the user and the site.
if (!isBrowserChallengeFrame(location.href)) {
  for (const type of ['pointerdown', 'keydown']) report(type, USER_ACTION)
  rememberPasswords(String(siteShell.presets[PASSWORD_MEMORY_PRESET]))
}
if (top === self) {
  reportZoom(siteShell)
  reportSwipes(siteShell)
  // No other site is given logins.
  if (isSecureContext) reportLogins(siteShell)
}

/** First of all listeners, and without holding up the page. */
function report(type: string, message: string): void {
  addEventListener(type, event => event.isTrusted && siteShell.tell(message), {
    capture: true,
    passive: true,
  })
}
