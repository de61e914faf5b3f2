import { openBrowserView } from './tabs/open-browser-view'

/** Shows a page of the web: in a tab, or in the system's browser while there is no machine to keep one. */
export async function openWebAddress(url: string): Promise<void> {
  if (openBrowserView(url) === undefined) await quilfen.openExternalURL(url)
}
