/*
 * Shows a card beside an anchor element, as a manual popover rendered into the body. A layout
 * effect measures the anchor once, shows the card and places it again whenever its size changes.
 * If the focus is inside the anchor at that moment, the focused element is described by the card
 * until the effect is cleaned up.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { contextMenuPosition, VIEWPORT_MARGIN } from '../../../domain/popups/context-menu-position'
import { toStylePixels } from '../look/style-pixels'
import './hover-card.css'

const ABOVE_ANCHOR = 4

interface HoverCardProps {
  /** The row, from `useHoverPreview`. */
  anchor: HTMLElement
  side: 'left' | 'right'
  className: string
  children: ReactNode
}

/** Tells more about a row, beside it. It stays inside the window as it grows, and lets the pointer through. */
export function HoverCard({ anchor, side, className, children }: HoverCardProps) {
  const card = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    const element = card.current!
    const row = anchor.getBoundingClientRect()
    const place = () => {
      const box = element.getBoundingClientRect()
      // On the left the card's own width counts: with the row at 300 and a card 200 wide, x is 100
      // less the margin.
      const x = side === 'right' ? row.right + VIEWPORT_MARGIN : row.left - box.width - VIEWPORT_MARGIN
      const room = { width: innerWidth, height: innerHeight }
      const { left, top } = contextMenuPosition({ x, y: row.top - ABOVE_ANCHOR }, box, room)
      element.style.left = `${toStylePixels(left)}px`
      element.style.top = `${toStylePixels(top)}px`
    }
    element.showPopover()
    const sizes = new ResizeObserver(place)
    // An observer also reports once when it begins to observe, which gives the card its first
    // place.
    sizes.observe(element)
    const { activeElement } = document
    const described = anchor.contains(activeElement) ? activeElement : null
    if (described) described.ariaDescribedByElements = [element]
    return () => {
      sizes.disconnect()
      if (described) described.ariaDescribedByElements = null
    }
  }, [anchor, side])

  return createPortal(
    <div ref={card} popover="manual" className={`menu hover-card ${className}`} role="tooltip">
      {children}
    </div>,
    document.body,
  )
}
