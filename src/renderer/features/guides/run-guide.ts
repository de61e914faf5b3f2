import type { ProductGuideStep } from '../../../domain/guides/product-guide'
import type { AppPreferences } from '../../../domain/preferences/app-preferences'
import { t } from '../../../locales/i18n'
import { changePreferences } from '../../model/preferences/change-preferences'
import { leafBelow } from '../../model/selection/leaf-keyboard'
import { focusWorkbenchLeaf } from '../../model/selection/workbench-groups'
import { shell } from '../../model/state/shell-store'
import { showErrorToast } from '../../model/toasts/show-toast'
import { browserSetup } from '../browser/setup/browser-setup'
import { frontBrowserTabId } from '../browser/tabs/front-browser-tab'
import { openBrowserView } from '../browser/tabs/open-browser-view'
import { guides } from './guides-store'

export function startProductGuide(): void {
  guides.setState({ activeGuide: 'product' })
}

/** It needs a page to point at. Whoever has not set the browser up does that first. */
export function startBrowserGuide(): void {
  const state = shell.getState()
  if (!state.preferences.browserSetupCompleted) {
    browserSetup.open(state.preferences)
    return
  }
  if (!frontBrowserTabId(state)) openBrowserView()
  guides.setState({ activeGuide: 'browser', browserGuidePending: false })
}

/** Ends the tour for good, however far the user has come. */
export async function closeGuide(): Promise<void> {
  const { activeGuide } = guides.getState()
  guides.setState({ activeGuide: null })
  try {
    await (activeGuide === 'browser' ? quilfen.completeBrowserGuide() : quilfen.completeProductGuide())
  } catch (failure) {
    showErrorToast(t('app.errors.saveGuideState'), failure)
  }
}

/** The file sidebar as the user had it before the tour changed it. */
let ownSidebar: Pick<AppPreferences, 'fileSidebarOpen' | 'fileSidebarSection'> | undefined

/** Opens what the step points at, and closes what only the step before needed. */
export function showGuideStep({ id, sidebarSection }: ProductGuideStep): void {
  guides.setState({ stepId: id })
  if (!sidebarSection) {
    restoreSidebar()
    return
  }
  const { fileSidebarOpen, fileSidebarSection } = shell.getState().preferences
  ownSidebar ??= { fileSidebarOpen, fileSidebarSection }
  changePreferences({ fileSidebarOpen: true, fileSidebarSection: sidebarSection })
}

/** Whoever presses a view below the tour goes on there after it. */
export function turnToPressedView(press: Pick<MouseEvent, 'clientX' | 'clientY'>): void {
  const leafId = leafBelow(press)
  if (leafId !== null) focusWorkbenchLeaf(leafId)
}

/** Leaves the window as it was before the tour. */
export function leaveGuide(): void {
  guides.setState({ stepId: null })
  restoreSidebar()
}

function restoreSidebar(): void {
  if (ownSidebar) changePreferences(ownSidebar)
  ownSidebar = undefined
}
