import type { BrowserPage } from '../../shell/browser-page'
import type { Off } from '../../shell/subscription'
import type { BrowserCredentialStore } from './browser-credential-store'
import { type BrowserPresentation, PageLogins } from './page-logins'

interface AttachedPage {
  logins: PageLogins
  /** The local end of the way to the remote machine whose page this is. */
  routedOrigin(): string | undefined
}

const pages = new Map<BrowserPage, AttachedPage>()
let vault: BrowserCredentialStore | undefined

/** Comes before the first browser page. Pages without a vault get no suggestions. */
export function configureBrowserLogins(store: BrowserCredentialStore): void {
  vault = store
}

/** Connects a page with the saved logins, until the returned function is called. */
export function attachBrowserLogins(
  page: BrowserPage,
  presentation: () => BrowserPresentation,
  routedOrigin: () => string | undefined,
): Off {
  if (!vault) return () => {}
  // Popups and other tabs reach the same machine without a way of their own.
  const isRouted = (origin: string) => [...pages.values()].some(other => other.routedOrigin() === origin)
  const logins = new PageLogins(page, presentation, vault, isRouted)
  pages.set(page, { logins, routedOrigin })
  return () => {
    pages.delete(page)
    logins.end()
  }
}

/** Closes whatever is shown of saved logins above the page. */
export function hideBrowserLogins(page: BrowserPage): void {
  pages.get(page)?.logins.hide()
}

/** On while an agent acts on the page. */
export function setBrowserLoginAutomation(page: BrowserPage, enabled: boolean): void {
  pages.get(page)?.logins.automate(enabled)
}
