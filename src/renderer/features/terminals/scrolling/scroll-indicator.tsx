/*
 * Draws a pane's scrollbar and its button from a scroll position kept in a store, and draws them
 * anew whenever that position changes. It holds no state of its own: the thumb's place and size
 * come from `scrollThumb`, and a press on the button only calls `onLatest`.
 */
import { ChevronDown } from 'lucide-react'
import { useStore } from 'zustand'
import type { StoreApi } from 'zustand/vanilla'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { type ScrollPosition, scrollThumb } from './scroll-position'
import './scroll-indicator.css'

interface ScrollIndicatorProps {
  position: StoreApi<ScrollPosition>
  onLatest: () => void
}

/** Shows where in the scrollback a pane stands, and the way back to the newest output. */
export function ScrollIndicator({ position, onLatest }: ScrollIndicatorProps) {
  const { t } = useTranslator()
  const shown = useStore(position)
  const { top, height } = scrollThumb(shown)

  // With scrollback, the live screen has a bar but no button, as `offset` is 0 there.
  return (
    <>
      {shown.maximum > 0 && (
        <div className="terminal-scrollbar" aria-hidden>
          <div style={{ top: `${top}%`, height: `${height}%` }} />
        </div>
      )}
      {shown.offset > 0 && (
        <IconButton
          className="scroll-to-latest"
          label={t('shell.terminal.scrollToLatestLabel')}
          title={t('shell.terminal.scrollToLatest')}
          onClick={onLatest}
        >
          <ChevronDown />
        </IconButton>
      )}
    </>
  )
}
