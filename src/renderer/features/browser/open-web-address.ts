/** Shows a page of the web: in the system's browser, since this window has none of its own. */
export function openWebAddress(url: string): Promise<void> {
  return quilfen.openExternalURL(url)
}
