import { type RefObject, useEffectEvent, useLayoutEffect } from 'react'

/** Hears also of the focus that a closing dialog gives back. React tells of none while it takes that away. */
export function useFocusListener(element: RefObject<HTMLElement | null>, onFocus: () => void): void {
  const hear = useEffectEvent(onFocus)

  useLayoutEffect(() => {
    const target = element.current!
    target.addEventListener('focus', hear)
    return () => target.removeEventListener('focus', hear)
  }, [element])
}
