import { ZOOM_OVERVIEW_LABEL } from '../../domain/browser/page-messages'
import { PASSWORD_MEMORY_PRESET } from '../../domain/browser-automation/page-names'
import { i18n, t } from '../../locales/i18n'
import { pageScript } from '../../shell/browser-pages'
import { injectedScript } from '../../shell/window/injected-script'
import { passwordMemoryEvent } from '../browser-automation/run-page-command'

let isGiven = false

/** Gives the shell the script for browser pages, before the first of them opens. */
export function givePageScript(): void {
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
  pageScript({ source: injectedScript('browser-page-script'), presets })
}
