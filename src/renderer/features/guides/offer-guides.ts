import { asOne } from '../../../domain/as-one'
import { connectedAgentPane } from '../../../domain/browser/browser-tab'
import { isFirstRunState } from '../../../domain/startup/first-run-state'
import { t } from '../../../locales/i18n'
import { isFrontUnasked } from '../../model/selection/show-unasked'
import { userRests } from '../../model/selection/typing-pause'
import { isSnapshotCurrent } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { stateReached } from '../../model/state/state-reached'
import { showErrorToast } from '../../model/toasts/show-toast'
import { browserTab, browserTabs } from '../browser/tabs/browser-tabs'
import { frontBrowserTabId } from '../browser/tabs/front-browser-tab'
import { languageChosen } from '../language/language-question'
import { guides } from './guides-store'

/** Shows the tour of the product once, in one window, and only to those who have done nothing yet. */
export async function offerProductGuide(): Promise<void> {
  await stateReached(state => state.initialConnectionSettled && isSnapshotCurrent(state))
  try {
    if (!(await quilfen.claimProductGuide())) return
    const { snapshot, connectionProfiles } = shell.getState()
    const workspaceCount = snapshot?.workspaces.length ?? 0
    const isFirstRun = isFirstRunState({ workspaceCount, serverCount: connectionProfiles.length })
    if (!isFirstRun) {
      await quilfen.completeProductGuide()
      return
    }
    await userRests()
    guides.setState({ activeGuide: 'product' })
  } catch (failure) {
    showErrorToast(t('app.errors.loadProductGuide'), failure)
  }
}

/** Shows the tour of the browser once, with the first page that its user turns to. */
export async function offerBrowserGuide(): Promise<void> {
  await Promise.all([stateReached(({ preferencesLoaded }) => preferencesLoaded), languageChosen()])
  try {
    if (await quilfen.isBrowserGuideCompleted()) return
    if (shell.getState().preferences.browserSetupCompleted) {
      await quilfen.completeBrowserGuide()
      return
    }
    guides.setState({ browserGuidePending: true })
    await firstPageUsed()
    // The user may have taken it from the settings meanwhile, or in another window.
    const isUnseen = guides.getState().browserGuidePending && !(await quilfen.isBrowserGuideCompleted())
    guides.setState({ browserGuidePending: false, ...(isUnseen && { activeGuide: 'browser' }) })
  } catch (failure) {
    showErrorToast(t('app.errors.loadBrowserGuide'), failure)
  }
}

/** Ends when the user rests before a page that they have turned to and no agent works with, and no other tour runs. */
async function firstPageUsed(): Promise<void> {
  await new Promise<void>(resolve => {
    const look = () => {
      if (!isPageInUse()) return
      stop()
      resolve()
    }
    const stop = asOne(shell.subscribe(look), browserTabs.subscribe(look), guides.subscribe(look))
    look()
  })
  await userRests()
  if (!isPageInUse()) await firstPageUsed()
}

function isPageInUse(): boolean {
  const id = frontBrowserTabId(shell.getState())
  const tab = id === null ? undefined : browserTab(id)
  // Whoever steps in where an agent works soon goes on elsewhere.
  const isUsersOwn = tab !== undefined && connectedAgentPane(tab) === null
  return !guides.getState().activeGuide && isUsersOwn && !isFrontUnasked()
}
