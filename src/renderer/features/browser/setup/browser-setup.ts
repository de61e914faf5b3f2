import type { AppPreferences } from '../../../../domain/preferences/app-preferences'
import { normalizeBrowserHomepage } from '../../../../domain/preferences/browser-homepage'
import { t } from '../../../../locales/i18n'
import { popupSlot } from '../../../model/dialogs/popup-slot'
import { followPreferences } from '../../../model/preferences/change-preferences'
import { shell } from '../../../model/state/shell-store'
import { openBrowserView } from '../tabs/open-browser-view'

export type BrowserSetup = Pick<AppPreferences, 'browserHomepage' | 'agentLinkDestination'>

/** Open with what has been chosen so far. */
export const browserSetup = popupSlot<BrowserSetup>()

/** Opens the homepage in a new tab. The first time, the user chooses it before. */
export function openNewBrowserTab(): void {
  const { preferences } = shell.getState()
  if (preferences.browserSetupCompleted) openBrowserView()
  else browserSetup.open(preferences)
}

export async function completeBrowserSetup({
  browserHomepage,
  agentLinkDestination,
}: BrowserSetup): Promise<void> {
  const homepage = normalizeBrowserHomepage(browserHomepage, t)
  const saved = await quilfen.setAppPreferences({
    browserHomepage: homepage,
    agentLinkDestination,
    browserSetupCompleted: true,
  })
  followPreferences(saved)
  browserSetup.close()
  openBrowserView(saved.browserHomepage)
}
