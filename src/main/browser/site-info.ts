/*
 * Gathers what is known about the site a view shows: its route, how secure its connection is, its
 * certificate and its permissions.
 */
import type { BrowserSiteInfo } from '../../domain/browser/site-info'
import { parseWebAddress } from '../../domain/web-address'
import type { BrowserView } from './browser-view'
import type { SitePermissions } from './site-permissions'

/** Nothing is guessed: a connection that has not been seen, or was another page's, is an unknown one. */
export function readBrowserSiteInfo(
  view: BrowserView,
  permissions: SitePermissions,
  localOrigin: string | undefined,
): BrowserSiteInfo {
  const url = view.shownURL
  const origin = parseWebAddress(url)?.origin
  const { connection } = view.page
  // The last connection counts only if its origin is that of the shown address. After a move from
  // one site to another, the old certificate is thus not shown for the new one.
  const evidence = connection && parseWebAddress(connection.url)?.origin === origin ? connection : null
  const certificate = evidence?.certificate ?? null
  // An http address alone is not enough: without evidence it stays unknown.
  const isInsecure = evidence !== null && /^http:/i.test(url)
  return {
    url,
    route: localOrigin && origin ? { localOrigin, remoteOrigin: origin } : null,
    security: evidence?.isSecure && certificate ? 'secure' : isInsecure ? 'insecure' : 'unknown',
    certificate,
    permissions: permissions.readBrowserPermissions(view),
  }
}
