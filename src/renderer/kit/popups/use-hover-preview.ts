import { type PointerEvent, useEffect, useState } from 'react'

const PREVIEW_DELAY_MS = 450

/**
 * For a row with a `HoverCard`: `anchor` is the row's box once the pointer has rested on it. A press, and with it a
 * drag, a key, or a scroll that moves the row take the card away.
 */
export function useHoverPreview() {
  const [row, setRow] = useState<HTMLElement | null>(null)
  const [anchor, setAnchor] = useState<DOMRect | null>(null)

  useEffect(() => {
    if (!row) return undefined
    const timer = setTimeout(() => setAnchor(row.getBoundingClientRect()), PREVIEW_DELAY_MS)
    const hovering = new AbortController()
    const options = { capture: true, signal: hovering.signal }
    const hide = () => setRow(null)
    addEventListener('keydown', hide, options)
    addEventListener('scroll', ({ target }) => (target as Node).contains(row) && hide(), options)
    return () => {
      clearTimeout(timer)
      hovering.abort()
      setAnchor(null)
    }
  }, [row])

  const hoverProps = {
    onPointerEnter: ({ currentTarget, buttons }: PointerEvent<HTMLElement>) =>
      setRow(buttons === 0 ? currentTarget : null),
    onPointerLeave: () => setRow(null),
    // A tap enters and presses at once, before the effect could listen.
    onPointerDownCapture: () => setRow(null),
  }
  return { anchor, hoverProps }
}
