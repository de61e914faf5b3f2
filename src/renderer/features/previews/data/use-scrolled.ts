import { type RefObject, useEffectEvent, useLayoutEffect } from 'react'

/** Tells of every scroll of the element, and of every change of its size. The first comes at once. */
export function useScrolled(scroll: RefObject<HTMLElement | null>, onChange: () => void): void {
  const tell = useEffectEvent(onChange)

  // Other effects end only after the element has gone, which could still tell of its last size.
  useLayoutEffect(() => {
    const element = scroll.current!
    const listener = () => tell()
    const sizes = new ResizeObserver(listener)
    sizes.observe(element)
    element.addEventListener('scroll', listener, { passive: true })
    return () => {
      sizes.disconnect()
      element.removeEventListener('scroll', listener)
    }
  }, [scroll])
}
