import type { AppWindow } from './app-window'
import type { BrowserPage } from './browser-page'
import { openSite } from './sites/open-sites'
import { setPageScript } from './sites/site-script'

/** Opens a hidden, blank page. Rejects when the window has gone. */
export function openPage(window: AppWindow, partition: string): Promise<BrowserPage> {
  return openSite(window, partition)
}

/** The core's own script in all browser pages, from their next document on. */
export function pageScript(script: { source: string; presets: Record<string, unknown> }): void {
  setPageScript(script)
}
