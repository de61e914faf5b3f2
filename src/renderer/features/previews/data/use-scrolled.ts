import { type RefObject, useEffect, useEffectEvent } from 'react'

/** Tells of every scroll of the element, and of every change of its size. The first comes at once. */
export function useScrolled(scroll: RefObject<HTMLElement | null>, onChange: () => void): void {
  const tell = useEffectEvent(onChange)

  useEffect(() => {
    const element = scroll.current!
    const listener = () => {
      takeKeyboardFromLost(element)
      tell()
    }
    const sizes = new ResizeObserver(listener)
    sizes.observe(element)
    element.addEventListener('scroll', listener, { passive: true })
    return () => {
      sizes.disconnect()
      element.removeEventListener('scroll', listener)
    }
  }, [scroll])
}

/** What has been scrolled out of sight will not be drawn any more, and must not take the keyboard along. */
function takeKeyboardFromLost(element: HTMLElement): void {
  const { activeElement } = document
  if (!activeElement || activeElement === element || !element.contains(activeElement)) return
  const [focused, view] = [activeElement.getBoundingClientRect(), element.getBoundingClientRect()]
  const isBeside = focused.right < view.left || focused.left > view.right
  if (isBeside || focused.bottom < view.top || focused.top > view.bottom)
    element.focus({ preventScroll: true })
}
