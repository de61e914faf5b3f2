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

/** Opens the ports of the machine's own pages on this computer. */
export function routeBrowserTabs(): void {
  for (const tab of browserTabs.getState().tabs) {
    if (!tab.routeReady) void route(tab)
  }
}

async function route({ id, url, serviceId, routeProfileId }: BrowserTabView): Promise<void> {
  const { origin } = new URL(url)
  // Who corrects an address does not wait for the next try of the wrong one.
  const key = `${serviceId} ${routeProfileId} ${id} ${origin}`
  if (busy.has(key) || connectedServiceId(shell.getState()) !== serviceId) return
  busy.add(key)
  const isWanted = () => {
    const latest = browserTab(id)
    return (
      connectedServiceId(shell.getState()) === serviceId &&
      latest?.routeProfileId === routeProfileId &&
      // The site goes on to other pages meanwhile.
      new URL(latest.url).origin === origin
    )
  }
  const giveUp = () => {
    attempts.delete(key)
    busy.delete(key)
    routeBrowserTabs()
  }
  try {
    const forward = await quilfen.routeBrowserReviewURL(url, serviceId)
    if (!isWanted()) {
      if (forward) void quilfen.closePortForward(forward.id)
      giveUp()
      return
    }
    if (!forward) throw new Error('The browser route was not created.')
    attempts.delete(key)
    busy.delete(key)
    changeBrowserTab(id, { routeForwardId: forward.id, routeReady: true })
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

/** Opens the port of a page anew whose ssh has ended. False when the tab needs none. */
export async function renewBrowserRoute(id: string): Promise<boolean> {
  const { url, routeForwardId, serviceId } = browserTab(id) ?? {}
  if (!url || !routeForwardId || !serviceId) return false
  const forwards = await quilfen.listPortForwards()
  if (forwards.some(forward => forward.id === routeForwardId)) return false
  const forward = await quilfen.routeBrowserReviewURL(url, serviceId)
  if (!forward) return false
  if (browserTab(id)?.routeForwardId !== routeForwardId) {
    // The tab has been closed, or led elsewhere.
    void quilfen.closePortForward(forward.id)
    return false
  }
  changeBrowserTab(id, { routeForwardId: forward.id })
  return true
}
