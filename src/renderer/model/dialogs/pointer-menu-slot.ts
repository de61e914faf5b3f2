import type { MouseEvent } from 'react'
import { popupSlot } from './popup-slot'

/** What a menu at the pointer is open for, and the pointer's place in window pixels. */
export function pointerMenuSlot<Subject>() {
  const { open, close, use } = popupSlot<{ subject: Subject; x: number; y: number }>()
  const openAt = (press: MouseEvent, subject: Subject): void => {
    press.preventDefault()
    open({ subject, x: press.clientX, y: press.clientY })
  }
  return { openAt, close, use }
}
