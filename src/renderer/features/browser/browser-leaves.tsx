import { Globe } from 'lucide-react'
import { lazy } from 'react'
import { t } from '../../../locales/i18n'
import type { LeafKind } from '../../model/views/view-kinds'
import {
  areBrowserTabsKnown,
  browserTab,
  browserTabs,
  closeBrowserTab,
  shownBrowserTabs,
} from './tabs/browser-tabs'

export const BROWSER_LEAVES: LeafKind = {
  kind: 'browser',
  store: browserTabs,
  items: state => shownBrowserTabs(state).map(({ id }) => ({ kind: 'browser', id })),
  isRestored: areBrowserTabsKnown,
  Surface: lazy(async () => ({ default: (await import('./pane/browser-pane')).BrowserPane })),
  Icon: () => <Globe />,
  title: (_state, id) => browserTab(id)?.title || t('app.labels.browser'),
  isNamedByHost: true,
  // The module is there already when there is a page to focus.
  focus: id =>
    void import('./pane/browser-page').then(({ browserPage }) => browserPage(id).focusFromOutside()),
  close: closeBrowserTab,
}
