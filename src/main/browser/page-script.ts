import { PASSWORD_MEMORY_PRESET } from '../../domain/browser-automation/page-names'
import { pageScript } from '../../shell/browser-pages'
import { injectedScript } from '../../shell/window/injected-script'
import { passwordMemoryEvent } from '../browser-automation/run-page-command'

let isGiven = false

/** Gives the shell the script for browser pages, before the first of them opens. */
export function givePageScript(): void {
  if (isGiven) return
  isGiven = true
  pageScript({
    source: injectedScript('browser-page-script'),
    presets: { [PASSWORD_MEMORY_PRESET]: passwordMemoryEvent },
  })
}
