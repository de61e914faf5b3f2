/*
 * Shows a small map of a magnified page with a box for the part in view, and nothing at all while
 * there is no overview or the page is not magnified.
 */
import { useStore } from 'zustand'
import { isMagnified } from '../../../../domain/browser/zoom-overview'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import type { TabPage } from '../pane/tab-page'

/** Which part of a magnified page is in view. */
export function ZoomOverviewBox({ page }: { page: TabPage }) {
  const { t } = useTranslator()
  const overview = useStore(page.status, status => status.zoomOverview)
  if (!overview || !isMagnified(overview)) return null
  const { scale, x, y, width, height } = overview
  const percent = Math.round(scale * 100)
  // Position and size are shares of the whole page, so 0.25 becomes 25% and the box fits a map of
  // any size.
  const part = (share: number) => `${share * 100}%`

  return (
    <div
      className="floating browser-review-overview"
      role="img"
      aria-label={t('browser.review.zoomOverviewLabel', { percent })}
    >
      <span>{t('browser.review.zoomOverview')}</span>
      <span>{percentText(scale)}</span>
      <div>
        <div style={{ left: part(x), top: part(y), width: part(width), height: part(height) }} />
      </div>
    </div>
  )
}
