/*
 * Lays a transparent chain of pointer events over the still picture and draws what comes of it.
 * Press, move and release go to the review, which turns them into a selection and highlights in
 * its status store; this component renders those as frames. The tools, notice, drafts, composer
 * and send dialog hang on the same store, each shown when its part of the state calls for it.
 * Entering the layer with the pointer tells the review to take over.
 */
import { type PointerEvent, useEffect } from 'react'
import { useStore } from 'zustand'
import type { BrowserBounds } from '../../../../domain/browser/browser-view'
import { useTranslator } from '../../../kit/localization/use-translator'
import { toStylePixels } from '../../../kit/look/style-pixels'
import type { TabPage } from '../pane/tab-page'
import { type BrowserReview, boxOf } from './browser-review'
import { ReviewComposer } from './review-composer'
import { ReviewDrafts } from './review-drafts'
import { ReviewTools } from './review-tools'
import { SendReviewDialog } from './send-review-dialog'
import { ZoomOverviewBox } from './zoom-overview-box'
import './review-layer.css'

/** The page as a still picture, on which the user shows what is wrong. */
export function ReviewLayer({ id, review, page }: { id: string; review: BrowserReview; page: TabPage }) {
  const { t } = useTranslator()
  const { document, selection, highlights, isNoticeShown, isSendDialogOpen } = useStore(review.status)
  const { reviewImage, target, capture, drafts } = document

  // A press that has been dropped, as by a dialog, must not leave its frame behind.
  useEffect(() => () => review.dropSelection(), [review])

  // Moves are passed on even when no button is held, so the review also hears of plain hovering;
  // this handler is what marks the start of a drag.
  const begin = (press: PointerEvent) => {
    if (press.button !== 0) return
    // Without capture, a drag that leaves the layer would send its moves and its release
    // elsewhere, and the selection would stay open.
    press.currentTarget.setPointerCapture(press.pointerId)
    // Ctrl or Cmd is read at the press alone; letting go of the key during the drag changes
    // nothing.
    review.beginSelection(placeOf(press), press.metaKey || press.ctrlKey)
  }

  // The selection is ended before the focus moves. When no composer is open yet there is no text
  // field to find and nothing happens here; a composer that appears through this selection focuses
  // itself.
  const end = ({ currentTarget }: PointerEvent) => {
    review.endSelection()
    // The press has taken the keyboard from a comment that is already begun.
    currentTarget.parentElement?.querySelector('textarea')?.focus()
  }

  return (
    <>
      {reviewImage && (
        <img
          className="browser-review-image"
          src={reviewImage}
          alt={t('browser.review.currentPage')}
          draggable={false}
        />
      )}
      <div
        className="browser-review-layer"
        onPointerEnter={() => review.takeOver()}
        onPointerDown={begin}
        onPointerMove={move => review.moveSelection(placeOf(move))}
        onPointerUp={end}
        onPointerCancel={() => review.dropSelection()}
      >
        {highlights.map((bounds, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two elements may have the same bounds
          <Frame key={index} className="browser-review-target-highlight" bounds={bounds} />
        ))}
        {selection && <Frame className="browser-review-selection" bounds={boxOf(selection)} />}
      </div>
      <ReviewTools review={review} />
      {isNoticeShown && (
        <div className="floating browser-review-notice" role="status">
          <strong>{t('browser.review.modeEnabled')}</strong>
          <span>{t('browser.review.modeHint')}</span>
        </div>
      )}
      <ZoomOverviewBox page={page} />
      {drafts.length > 0 && <ReviewDrafts review={review} />}
      {(target || capture) && <ReviewComposer review={review} />}
      {isSendDialogOpen && <SendReviewDialog id={id} review={review} page={page} />}
    </>
  )
}

/**
 * These are client coordinates, with the layer's own offset not taken off.
 */
function placeOf({ clientX, clientY }: PointerEvent) {
  return { x: clientX, y: clientY }
}

/**
 * The bounds go into the style unscaled, so they must already be in the pixels of the layer in
 * which the frame is drawn.
 */
function Frame({ className, bounds }: { className: string; bounds: BrowserBounds }) {
  return (
    <div
      className={className}
      style={{
        left: toStylePixels(bounds.x),
        top: toStylePixels(bounds.y),
        width: toStylePixels(bounds.width),
        height: toStylePixels(bounds.height),
      }}
    />
  )
}
