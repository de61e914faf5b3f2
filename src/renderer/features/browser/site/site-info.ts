import type { BrowserPermission, BrowserSiteInfo } from '../../../../domain/browser/site-info'
import { shownErrorMessage } from '../../../../domain/error-message'
import { t } from '../../../../locales/i18n'

/** What has become of a switch, and the site as it is afterwards. */
export interface PermissionOutcome {
  info: BrowserSiteInfo
  notice: string
}

/** Changes a right of the page that `info` tells of. Rejects when another page has come in its place. */
export async function toggleSitePermission(
  browserId: string,
  info: BrowserSiteInfo,
  permission: BrowserPermission,
  allow: boolean,
): Promise<PermissionOutcome> {
  const isGranted = await quilfen.setBrowserSitePermission(browserId, info.url, permission, allow)
  const changed = await quilfen.getBrowserSiteInfo(browserId)
  if (isGranted) return { info: changed, notice: successNotice(permission, allow) }
  const status = changed.permissions.find(({ id }) => id === permission)?.systemStatus
  if (status === 'denied') await quilfen.openBrowserPermissionSettings(browserId, permission)
  return { info: changed, notice: refusalNotice(status) }
}

function successNotice(permission: BrowserPermission, allow: boolean): string {
  if (allow && permission === 'location') return t('browser.permissions.locationAllowed')
  if (allow && permission === 'notifications') return t('browser.permissions.notificationsAllowed')
  return t('browser.permissions.updated')
}

function refusalNotice(status: string | null | undefined): string {
  if (status === 'denied') return t('browser.permissions.deniedNotice')
  if (status === 'restricted') return t('browser.permissions.restrictedNotice')
  return t('browser.permissions.notGranted')
}

export function failureText(failure: unknown, otherwise: string): string {
  return shownErrorMessage(failure) || otherwise
}
