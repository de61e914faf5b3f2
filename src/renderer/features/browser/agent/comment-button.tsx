/*
 * Toggles the review of a page from the toolbar. It reads two stores: the page's status tells
 * whether there is something to comment on, and the review's document tells whether a review is
 * on.
 */
import { MessageSquare } from 'lucide-react'
import { useStore } from 'zustand'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import type { TabPage } from '../pane/tab-page'
import type { BrowserReview } from '../review/browser-review'

/** Turns the page into a picture on which the user comments, and back. */
export function CommentButton({ page, review }: { page: TabPage; review: BrowserReview }) {
  const { t } = useTranslator()
  const hasPage = useStore(page.status, ({ isThere, loadError }) => isThere && loadError === null)
  const isUnderReview = useStore(review.status, ({ document }) => document.mode === 'review')
  // The missing page is checked first, so its title wins even while a review is on, in line with
  // the button being disabled then.
  const title = !hasPage ? 'reviewUnavailable' : isUnderReview ? 'reviewModeActive' : 'commentOnPage'

  return (
    <button
      type="button"
      className={classNames('browser-comment', { 'is-foldable': !isUnderReview })}
      data-guide="browser-comment"
      title={t(`browser.toolbar.${title}`)}
      aria-label={t('browser.toolbar.comment')}
      aria-pressed={isUnderReview}
      disabled={!hasPage}
      onClick={() => review.toggle()}
    >
      <MessageSquare />
      <span>{t('browser.toolbar.comment')}</span>
    </button>
  )
}
