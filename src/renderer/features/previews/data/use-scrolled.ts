import { type RefObject, useEffect, useEffectEvent } from 'react'

/** Tells of every scroll of the element, and of every change of its size. The first comes at once. */
export function useScrolled(scroll: RefObject<HTMLElement | null>, onChange: () => void): void {
  const tell = useEffectEvent(onChange)

  useEffect(() => {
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
