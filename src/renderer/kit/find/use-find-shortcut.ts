import { type RefObject, useEffect, useEffectEvent, useState } from 'react'
import { isControlStroke } from '../keys/pressed-strokes'
import type { FindControl } from './find-control'

/** Lets Command+F find in a document while the keyboard is in it. Gives another number at each such press. */
export function useFindShortcut(surface: RefObject<HTMLElement | null>, { show }: FindControl): number {
  const [focusRequest, setFocusRequest] = useState(0)

  const followKey = useEffectEvent((press: KeyboardEvent) => {
    const scope = surface.current?.closest('.document-surface') ?? surface.current
    if (!isControlStroke(press, 'Meta+F') || !scope?.contains(document.activeElement)) return
    press.preventDefault()
    press.stopPropagation()
    show()
    setFocusRequest(number => number + 1)
  })

  useEffect(() => {
    const listen = (press: KeyboardEvent) => followKey(press)
    addEventListener('keydown', listen, true)
    return () => removeEventListener('keydown', listen, true)
  }, [])

  return focusRequest
}
