import type { AppWindow } from './app-window'
import type { BrowserPage } from './browser-page'
import type { PageTools } from './page-tools'
import { openSite } from './sites/open-sites'
import type { SitePage } from './sites/site-page'
import { type PageScript, setPageScript } from './sites/site-script'
import { createSiteTools } from './sites/site-tools'

/** Opens a hidden, blank page. Rejects when the window has gone. */
export function openPage(window: AppWindow, partition: string): Promise<BrowserPage> {
  return openSite(window, partition)
}

/** The core's own script in all browser pages, from their next document on. */
export function pageScript(script: PageScript): void {
  setPageScript(script)
}

const tools = new WeakMap<BrowserPage, PageTools>()

/** All who ask for a page's tools share them. */
export function pageTools(page: BrowserPage): PageTools {
  const known = tools.get(page)
  if (known) return known
  // There is one kind of browser page.
  const created = createSiteTools(page as SitePage)
  tools.set(page, created)
  return created
}
