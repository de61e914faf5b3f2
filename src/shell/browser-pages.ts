import type { AppWindow } from './app-window'
import type { BrowserPage } from './browser-page'
import type { PageTools } from './page-tools'
import { openSite, openSites } from './sites/open-sites'
import { setPageScript } from './sites/site-script'
import { createSiteTools } from './sites/site-tools'

/** Opens a hidden, blank page. Rejects when the window has gone. */
export function openPage(window: AppWindow, partition: string): Promise<BrowserPage> {
  return openSite(window, partition)
}

/** The core's own script in all browser pages, from their next document on. */
export function pageScript(script: { source: string; presets: Record<string, unknown> }): void {
  setPageScript(script)
}

const tools = new WeakMap<BrowserPage, PageTools>()

/** All who ask for a page's tools share them. */
export function pageTools(page: BrowserPage): PageTools {
  const known = tools.get(page)
  if (known) return known
  const site = [...openSites].find(({ id }) => id === page.id)
  if (!site) throw new Error('The page has gone.')
  const created = createSiteTools(site)
  tools.set(page, created)
  return created
}
