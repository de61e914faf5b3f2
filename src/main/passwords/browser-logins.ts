import type { BrowserPage } from '../../shell/browser-page'
import type { Off } from '../../shell/subscription'
import type { BrowserCredentialStore } from './browser-credential-store'
import { type BrowserPresentation, PageLogins } from './page-logins'

const pages = new Map<BrowserPage, PageLogins>()
let vault: BrowserCredentialStore | undefined

/** Comes before the first browser page. Pages without a vault get no suggestions. */
export function configureBrowserLogins(store: BrowserCredentialStore): void {
  vault = store
}

/**
 * Connects a page with the saved logins, until the returned function is called. `isMachinesOwn` tells of an address that
 * leads the page to another machine, and looks like one of this computer.
 */
export function attachBrowserLogins(
  page: BrowserPage,
  presentation: () => BrowserPresentation,
  isMachinesOwn: (url: string) => boolean,
): Off {
  if (!vault) return () => {}
  const logins = new PageLogins(page, presentation, vault, isMachinesOwn)
  pages.set(page, logins)
  return () => {
    pages.delete(page)
    logins.end()
  }
}

/** Closes whatever is shown of saved logins above the page. */
export function hideBrowserLogins(page: BrowserPage): void {
  pages.get(page)?.hide()
}

/** On while an agent acts on the page. */
export function setBrowserLoginAutomation(page: BrowserPage, enabled: boolean): void {
  pages.get(page)?.automate(enabled)
}
