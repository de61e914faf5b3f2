import { shell } from '../../model/state/shell-store'
import { frontBrowserTabId } from './tabs/front-browser-tab'

/** False when something else is in front. */
export function reloadFrontPage(): boolean {
  const id = frontBrowserTabId(shell.getState())
  if (id !== null) void import('./pane/tab-page').then(({ tabPage }) => tabPage(id).reload())
  return id !== null
}
