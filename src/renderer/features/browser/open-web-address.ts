import { type BrowserViewOptions, openBrowserView } from './tabs/open-browser-view'

/** Shows a page of the web: in a tab, or in the system's browser while there is no machine to keep one. */
export async function openWebAddress(url: string, options?: BrowserViewOptions): Promise<void> {
  if (openBrowserView(url, options) === undefined) await quilfen.openExternalURL(url)
}
