import {
  BROWSER_PERMISSIONS,
  type BrowserPermissionStatus,
  isBrowserPermission,
} from '../../domain/browser/site-info'
import { parseJson } from '../../domain/parse-json'
import { parseWebAddress } from '../../domain/web-address'
import { t } from '../../locales/i18n'
import type { SiteGrant, SiteRight } from '../../shell/browser-page'
import type { BrowserPermissionStore } from './browser-permission-store'
import type { BrowserView } from './browser-view'

/** What the sites in all browser pages may do. Nothing is granted but by the user. */
export class SitePermissions {
  private readonly views = new Set<BrowserView>()

  constructor(private readonly store: BrowserPermissionStore) {}

  /** Comes before the page has loaded anything. */
  configureBrowserPermissions(view: BrowserView): void {
    this.views.add(view)
    this.pushGrants(view)
  }

  forget(view: BrowserView): void {
    this.views.delete(view)
  }

  /** A page has its grants before it goes anywhere. */
  pushGrants(view: BrowserView): void {
    const grants: SiteGrant[] = this.store.scopes().flatMap(scope => {
      const origin = originOf(scope)
      if (origin === undefined || scopeOf(view, origin) !== scope) return []
      const allow = this.store.granted(scope).filter((right): right is SiteRight => right !== 'screen')
      return [{ origin, allow }]
    })
    view.page.rules({ grants })
  }

  /** Another program answers at an address of this computer, such as a machine's at the end of a route. */
  followRoutes(): void {
    for (const view of this.views) this.pushGrants(view)
  }

  readBrowserPermissions(view: BrowserView): BrowserPermissionStatus[] {
    const scope = scopeFor(view)
    const granted = scope === null ? [] : this.store.granted(scope)
    return BROWSER_PERMISSIONS.map(id => ({
      id,
      requested: view.requested.has(id),
      allowed: granted.includes(id),
      systemStatus: null,
    }))
  }

  /** False when nothing was granted, because Chromium cannot give it to a site. */
  setBrowserPermission(view: BrowserView, expectedURL: string, permission: unknown, allow: unknown): boolean {
    if (view.shownURL !== expectedURL) throw new Error(t('browser.siteInfo.pageChanged'))
    if (!isBrowserPermission(permission) || typeof allow !== 'boolean') {
      throw new Error('Invalid site permission.')
    }
    const scope = scopeFor(view)
    if (scope === null) throw new Error(t('browser.siteInfo.permissionsUnavailable'))
    if (permission === 'screen' && allow) return false
    this.store.set(scope, permission, allow)
    for (const other of this.views) this.pushGrants(other)
    // What a page records under the old grant ends with its document.
    for (const other of this.views) if (scopeFor(other) === scope) other.reload(false)
    return true
  }
}

/** Names the site to which grants apply, as the file does. Null for a page that is no site. */
function scopeFor(view: BrowserView): string | null {
  const address = parseWebAddress(view.shownURL)
  if (!address || !/^https?:$/.test(address.protocol)) return null
  return scopeOf(view, address.origin)
}

/**
 * Every machine has a localhost of its own, and agents that can open any other site there: what the user allows a site on
 * this computer is not for them. A machine keeps its id over restarts.
 */
function scopeOf(view: BrowserView, origin: string): string {
  const { serviceId, id, isRemote } = view
  if (view.isMachinesOwn(origin)) return JSON.stringify([`${serviceId}/${id}`, origin])
  return JSON.stringify(isRemote ? [serviceId, origin] : [origin])
}

function originOf(scope: string): string | undefined {
  const parts = parseJson(scope)
  return Array.isArray(parts) ? String(parts.at(-1)) : undefined
}
