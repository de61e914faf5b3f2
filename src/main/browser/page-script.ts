/*
 * Puts together the script for browser pages and hands it to the shell, once at the start and
 * again whenever the language changes, since it carries a translated label. Where passkeys can be
 * used, two more scripts go with it.
 */
import { ZOOM_OVERVIEW_LABEL } from '../../domain/browser/page-messages'
import { PASSWORD_MEMORY_PRESET } from '../../domain/browser-automation/page-names'
import { i18n, t } from '../../locales/i18n'
import { pageScript } from '../../shell/browser-pages'
import type { PageScript } from '../../shell/sites/site-script'
import { injectedScript } from '../../shell/window/injected-script'
import { passwordMemoryEvent } from '../browser-automation/run-page-command'
import { hasUsablePasskeys } from '../passkeys/browser-passkeys'

let isGiven = false

/** Gives the shell the script for browser pages, before the first of them opens. */
export function givePageScript(): void {
  // A second call would add a second listener, and each change of language would then give the
  // script twice.
  if (isGiven) return
  isGiven = true
  i18n.on('languageChanged', give)
  give()
}

function give(): void {
  const presets = {
    [ZOOM_OVERVIEW_LABEL]: t('browser.review.zoomOverview'),
    [PASSWORD_MEMORY_PRESET]: passwordMemoryEvent,
  }
  const script = { source: injectedScript('browser-page-script'), presets }
  pageScript(hasUsablePasskeys() ? withPasskeys(script) : script)
}

function withPasskeys({ source, presets }: PageScript): PageScript {
  // The line break keeps a comment at the end of the first script from swallowing the relay.
  return {
    source: `${source}\n${injectedScript('passkey-relay')}`,
    presets,
    siteSource: injectedScript('passkey-calls'),
  }
}
