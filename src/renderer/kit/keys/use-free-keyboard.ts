import { type RefObject, useEffect } from 'react'

/** Takes the keyboard when the document around the element has got it before the element was there. */
export function useFreeKeyboard(element: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const { current } = element
    const hasWaited = document.activeElement === current?.closest('.document-surface')
    if (hasWaited) current?.focus({ preventScroll: true })
  }, [element])
}
