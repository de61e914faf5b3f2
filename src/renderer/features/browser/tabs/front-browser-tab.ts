import { t } from '../../../../locales/i18n'
import { connectedServiceId, isSnapshotCurrent, machineViewKey } from '../../../model/state/selectors'
import type { ShellState } from '../../../model/state/shell-state'
import { shell } from '../../../model/state/shell-store'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { areBrowserTabsKnown, browserTab } from './browser-tabs'
import { bringBrowserTabInFront } from './open-browser-view'

/** The browser tab that the window shows in front. */
export function frontBrowserTabId({ frontView }: ShellState): string | null {
  const tab = frontView.kind === 'leaf' ? browserTab(frontView.leafId) : undefined
  return tab?.id ?? null
}

/** Begins on a machine with the page that its user has looked at last, and tells the service of the next ones. */
export function keepFrontBrowserTab(): () => void {
  let arrivedAt: string | null = null
  return shell.subscribe(state => {
    const key = machineViewKey(state)
    if (key === null || !isSnapshotCurrent(state) || !areBrowserTabsKnown(state)) return
    const { activeBrowserId } = state.snapshot!
    if (key !== arrivedAt) {
      arrivedAt = key
      if (activeBrowserId) bringBrowserTabInFront(activeBrowserId)
      return
    }
    reportFrontTab(state)
  })
}

let reported: string | null = null

function reportFrontTab(state: ShellState): void {
  const id = frontBrowserTabId(state)
  const serviceId = connectedServiceId(state)
  // A tab that has not been saved yet is unknown to the service.
  const isKnown = id !== null && (browserTab(id)?.revision ?? 0) > 0
  if (id === reported || (id !== null && !isKnown)) return
  reported = id
  if (id === null || serviceId === null) return
  quilfen.focusBrowserSession(serviceId, id).catch(failure => {
    if (frontBrowserTabId(shell.getState()) === id) showErrorToast(t('app.errors.focusBrowserTab'), failure)
  })
}
