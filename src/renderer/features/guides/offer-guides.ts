import { asOne } from '../../../domain/as-one'
import { isFirstRunState } from '../../../domain/startup/first-run-state'
import { t } from '../../../locales/i18n'
import { isSnapshotCurrent } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { stateReached } from '../../model/state/state-reached'
import { showErrorToast } from '../../model/toasts/show-toast'
import { browserTabs } from '../browser/tabs/browser-tabs'
import { frontBrowserTabId } from '../browser/tabs/front-browser-tab'
import { languageChosen } from '../language/language-question'
import { guides } from './guides-store'

/** Shows the tour of the product once, in one window, and only to those who have done nothing yet. */
export async function offerProductGuide(): Promise<void> {
  await stateReached(state => state.initialConnectionSettled && isSnapshotCurrent(state))
  await navigator.locks.request('product-guide', { ifAvailable: true }, async lock => {
    if (lock) await showProductGuideOnce()
  })
}

async function showProductGuideOnce(): Promise<void> {
  try {
    if (await quilfen.isProductGuideCompleted()) return
    const { snapshot, connectionProfiles } = shell.getState()
    const workspaceCount = snapshot?.workspaces.length ?? 0
    const isFirstRun = isFirstRunState({ workspaceCount, serverCount: connectionProfiles.length })
    if (!isFirstRun) {
      await quilfen.completeProductGuide()
      return
    }
    guides.setState({ activeGuide: 'product' })
    await productGuideEnded()
  } catch (failure) {
    showErrorToast(t('app.errors.loadProductGuide'), failure)
  }
}

function productGuideEnded(): Promise<void> {
  return new Promise(resolve => {
    const stop = guides.subscribe(({ activeGuide }) => {
      if (activeGuide === 'product') return
      stop()
      resolve()
    })
  })
}

/** Shows the tour of the browser once, with the first page that is opened. */
export async function offerBrowserGuide(): Promise<void> {
  await Promise.all([stateReached(({ preferencesLoaded }) => preferencesLoaded), languageChosen()])
  try {
    if (await quilfen.isBrowserGuideCompleted()) return
    if (shell.getState().preferences.browserSetupCompleted) {
      await quilfen.completeBrowserGuide()
      return
    }
    guides.setState({ browserGuidePending: true })
    await firstPageShown()
    // The user may have taken it from the settings meanwhile, or in another window.
    const isUnseen = guides.getState().browserGuidePending && !(await quilfen.isBrowserGuideCompleted())
    guides.setState({ browserGuidePending: false, ...(isUnseen && { activeGuide: 'browser' }) })
  } catch (failure) {
    showErrorToast(t('app.errors.loadBrowserGuide'), failure)
  }
}

/** Ends when a browser page is in front and no other tour runs. */
function firstPageShown(): Promise<void> {
  return new Promise(resolve => {
    const look = () => {
      if (guides.getState().activeGuide || !frontBrowserTabId(shell.getState())) return
      stop()
      resolve()
    }
    const stop = asOne(shell.subscribe(look), browserTabs.subscribe(look), guides.subscribe(look))
    look()
  })
}
