/*
 * Draws one button per selection mode and marks the one that the review's document holds. A click
 * asks the review to change the mode, and the pressed state follows from the store.
 */
import { Crop, SquareMousePointer } from 'lucide-react'
import { useStore } from 'zustand'
import { useTranslator } from '../../../kit/localization/use-translator'
import type { BrowserReview } from './browser-review'

/**
 * Each row is mode, icon, label key and title key, in that order. The const assertion keeps the
 * modes and keys as literal types rather than plain strings.
 */
const TOOLS = [
  ['components', SquareMousePointer, 'browser.review.selectComponent', 'browser.review.selectComponentTitle'],
  ['capture', Crop, 'browser.review.captureArea', 'browser.review.captureAreaTitle'],
] as const

/** What a drag over the page selects. */
export function ReviewTools({ review }: { review: BrowserReview }) {
  const { t } = useTranslator()
  const selectionMode = useStore(review.status, ({ document }) => document.selectionMode)

  return (
    <fieldset className="floating browser-review-tools" aria-label={t('browser.review.selectionTools')}>
      {TOOLS.map(([mode, Icon, label, title]) => (
        <button
          key={mode}
          type="button"
          className="row"
          title={t(title)}
          aria-pressed={mode === selectionMode}
          onClick={() => review.chooseSelectionMode(mode)}
        >
          <Icon />
          {t(label)}
        </button>
      ))}
    </fieldset>
  )
}
