/*
 * Describes browser tabs to the workbench as a kind of leaf: where they are stored, how they are
 * listed, named and closed, and what draws them. The pane is imported lazily, so its code is
 * loaded when a browser leaf is first rendered.
 */
import { Globe } from 'lucide-react'
import { lazy } from 'react'
import type { LeafKind } from '../../model/views/view-kinds'
import {
  areBrowserTabsKnown,
  browserTab,
  browserTabs,
  closeBrowserTab,
  shownBrowserTabs,
} from './tabs/browser-tabs'
import { mayClosePages, nameOfPage } from './tabs/may-close-pages'
import { isKeyboardInSite } from './tabs/open-browser-view'

export const BROWSER_LEAVES: LeafKind = {
  kind: 'browser',
  store: browserTabs,
  items: state => shownBrowserTabs(state).map(({ id }) => ({ kind: 'browser', id })),
  isRestored: areBrowserTabsKnown,
  Surface: lazy(async () => ({ default: (await import('./pane/browser-pane')).BrowserPane })),
  Icon: () => <Globe />,
  // The name comes from the tab looked up by id, not from the state handed in.
  title: (_state, id) => nameOfPage(browserTab(id)),
  isNamedByHost: true,
  hasKeyboardOutside: isKeyboardInSite,
  mayClose: mayClosePages,
  close: closeBrowserTab,
}
