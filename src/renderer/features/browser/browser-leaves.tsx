import { Globe } from 'lucide-react'
import { lazy } from 'react'
import { type BrowserTabView, browserTabTitle } from '../../../domain/browser/browser-tab'
import { t } from '../../../locales/i18n'
import type { LeafKind } from '../../model/views/view-kinds'
import {
  areBrowserTabsKnown,
  browserTab,
  browserTabs,
  closeBrowserTab,
  shownBrowserTabs,
} from './tabs/browser-tabs'
import { isKeyboardInSite } from './tabs/open-browser-view'

export const BROWSER_LEAVES: LeafKind = {
  kind: 'browser',
  store: browserTabs,
  items: state => shownBrowserTabs(state).map(({ id }) => ({ kind: 'browser', id })),
  isRestored: areBrowserTabsKnown,
  Surface: lazy(async () => ({ default: (await import('./pane/browser-pane')).BrowserPane })),
  Icon: () => <Globe />,
  title: (_state, id) => nameOf(browserTab(id)),
  isNamedByHost: true,
  hasKeyboardOutside: isKeyboardInSite,
  close: closeBrowserTab,
}

/** A blank page has no name. */
function nameOf(tab: BrowserTabView | undefined): string {
  const title = tab?.pageURL ? browserTabTitle(tab.pageURL) : tab?.title
  return title || t('app.labels.browser')
}
