import { pageScript } from '../../shell/browser-pages'
import { injectedScript } from '../../shell/window/injected-script'

let isGiven = false

/** Gives the shell the script for browser pages, before the first of them opens. */
export function givePageScript(): void {
  if (isGiven) return
  isGiven = true
  pageScript({ source: injectedScript('browser-page-script'), presets: {} })
}
