import { type FocusEvent, type PointerEvent, useEffect, useState } from 'react'

const PREVIEW_DELAY_MS = 450

/**
 * For a row with a `HoverCard`: `anchor` is the row once the pointer has rested on it, or keys have led to it. A press,
 * and with it a drag, a key, or a scroll that moves the row take the card away.
 */
export function useHoverPreview() {
  const [row, setRow] = useState<HTMLElement | null>(null)
  const [anchor, setAnchor] = useState<HTMLElement | null>(null)

  useEffect(() => {
    if (!row) return undefined
    const hovering = new AbortController()
    const options = { capture: true, signal: hovering.signal }
    const hide = () => setRow(null)
    addEventListener('keydown', hide, options)
    const timer = setTimeout(() => {
      setAnchor(row)
      // Not before: the keyboard scrolls the row that it reaches into view.
      addEventListener('scroll', ({ target }) => (target as Node).contains(row) && hide(), options)
    }, PREVIEW_DELAY_MS)
    return () => {
      clearTimeout(timer)
      hovering.abort()
      setAnchor(null)
    }
  }, [row])

  const hoverProps = {
    // React tells of no entrance into a row that appears under the pointer.
    onPointerOver: ({ currentTarget, relatedTarget, buttons }: PointerEvent<HTMLElement>) =>
      currentTarget.contains(relatedTarget as Element | null) || setRow(buttons === 0 ? currentTarget : null),
    onPointerLeave: () => setRow(null),
    // A tap enters and presses at once, before the effect could listen.
    onPointerDownCapture: () => setRow(null),
    onFocus: ({ currentTarget, target }: FocusEvent<HTMLElement>) =>
      target.matches(':focus-visible') && setRow(currentTarget),
    onBlur: () => setRow(null),
  }
  return { anchor, hoverProps }
}
