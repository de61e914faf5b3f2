import { type RefObject, useEffectEvent, useLayoutEffect } from 'react'

/** Hears also of the focus that a closing dialog gives back. React tells of none while it takes that away. */
export function useFocusListener(element: RefObject<HTMLElement | null>, onFocus: () => void): void {
  const hear = useEffectEvent(onFocus)

  useLayoutEffect(() => {
    const target = element.current!
    // At "focus", whoever moved it on would keep others from hearing that it was here.
    target.addEventListener('focusin', hear)
    return () => target.removeEventListener('focusin', hear)
  }, [element])
}
