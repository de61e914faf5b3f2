import { rebaseURL } from '../../../../domain/browser/browser-route'
import type { BrowserTabView } from '../../../../domain/browser/browser-tab'
import { shownErrorMessage } from '../../../../domain/error-message'
import { reconnectDelay } from '../../../../domain/machines/reconnecting'
import { t } from '../../../../locales/i18n'
import { connectedServiceId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { browserTab, browserTabs, changeBrowserTab } from './browser-tabs'

/** How often each route has failed. */
const attempts = new Map<string, number>()
/** The routes that are asked for, or wait for the next try. */
const busy = new Set<string>()

/** Finds the way to the pages that only their machine can reach. */
export function routeBrowserTabs(): void {
  for (const tab of browserTabs.getState().tabs) {
    if (!tab.routeReady && tab.remoteURL !== null) void route(tab, tab.remoteURL)
  }
}

async function route(tab: BrowserTabView, remoteURL: string): Promise<void> {
  const { id, serviceId, routeProfileId } = tab
  // Who corrects an address does not wait for the next try of the wrong one.
  const key = `${serviceId} ${routeProfileId} ${id} ${remoteURL}`
  if (busy.has(key) || connectedServiceId(shell.getState()) !== serviceId) return
  busy.add(key)
  const isWanted = () => {
    const latest = browserTab(id)
    return (
      connectedServiceId(shell.getState()) === serviceId &&
      latest?.routeProfileId === routeProfileId &&
      latest?.remoteURL === remoteURL
    )
  }
  const giveUp = () => {
    attempts.delete(key)
    busy.delete(key)
    routeBrowserTabs()
  }
  try {
    const { url, forward } = await quilfen.routeBrowserReviewURL(remoteURL, serviceId)
    if (!isWanted()) {
      if (forward) void quilfen.closePortForward(forward.id)
      giveUp()
      return
    }
    if (!forward) throw new Error('The browser route was not created.')
    attempts.delete(key)
    busy.delete(key)
    changeBrowserTab(id, { url, routeEndpoint: url, routeForwardId: forward.id, routeReady: true })
  } catch (failure) {
    if (!isWanted()) {
      giveUp()
      return
    }
    const text = `${shownErrorMessage(failure)} Retrying the browser route automatically.`
    showErrorToast(t('app.browser.syncFailed'), new Error(text))
    const failed = attempts.get(key) ?? 0
    attempts.set(key, failed + 1)
    setTimeout(() => {
      busy.delete(key)
      routeBrowserTabs()
    }, reconnectDelay(failed))
  }
}

/** Pages lose their ways with the connection, and an agent cannot ask for new ones. */
export function renewBrowserRoutes(): void {
  for (const { id } of browserTabs.getState().tabs) {
    renewBrowserRoute(id).catch(failure => showErrorToast(t('app.browser.syncFailed'), failure))
  }
}

/** Finds a new way to a page whose ssh has ended. False when the tab needs none. */
export async function renewBrowserRoute(id: string): Promise<boolean> {
  const { remoteURL, routeForwardId, serviceId } = browserTab(id) ?? {}
  if (!remoteURL || !routeForwardId || !serviceId) return false
  const forwards = await quilfen.listPortForwards()
  if (forwards.some(forward => forward.id === routeForwardId)) return false
  const { url, forward } = await quilfen.routeBrowserReviewURL(remoteURL, serviceId)
  if (!forward) return false
  const tab = browserTab(id)
  if (!tab?.remoteURL || tab.routeForwardId !== routeForwardId) {
    // The tab has been closed, or led elsewhere.
    void quilfen.closePortForward(forward.id)
    return false
  }
  // Its agent, or another window, may have chosen another page of the site meanwhile.
  const latestURL = rebaseURL(tab.remoteURL, remoteURL, url)
  changeBrowserTab(id, { url: latestURL, routeEndpoint: url, routeForwardId: forward.id })
  return true
}
