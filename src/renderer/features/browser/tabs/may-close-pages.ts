import { hasComments, readBrowserReview } from '../../../../domain/browser/browser-review'
import {
  type BrowserTabView,
  browserTabTitle,
  connectedAgentPane,
} from '../../../../domain/browser/browser-tab'
import { t } from '../../../../locales/i18n'
import { askToConfirm } from '../../../model/dialogs/ask-to-confirm'
import { browserTab } from './browser-tabs'

/** Asks first where the user has written comments to which nothing would lead any more. */
export async function mayClosePages(ids: readonly string[]): Promise<boolean> {
  const commented = ids.map(browserTab).filter(tab => tab && isLastPlaceOfComments(tab))
  if (commented.length === 0) return true
  return askToConfirm({
    title: t('app.sidebar.close', { name: commented.map(nameOfPage).join(', ') }),
    question: t('app.confirm.discardUnsaved'),
    action: t('common.actions.close'),
  })
}

/** A blank page has no name. */
export function nameOfPage(tab: BrowserTabView | undefined): string {
  const title = tab?.pageURL ? browserTabTitle(tab.pageURL) : tab?.title
  return title || t('app.labels.browser')
}

/** While its agent lives, a closed page can be opened again from there. */
function isLastPlaceOfComments(tab: BrowserTabView): boolean {
  return connectedAgentPane(tab) === null && hasComments(readBrowserReview(tab.reviewStateJson))
}
