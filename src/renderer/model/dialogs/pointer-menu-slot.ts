import type { MouseEvent } from 'react'
import { machinePopupSlot } from './popup-slot'

/** What of the machine a menu at the pointer is open for, and the pointer's place in window pixels. */
export function pointerMenuSlot<Subject>() {
  const { open, close, use } = machinePopupSlot<{ subject: Subject; x: number; y: number }>()
  const openAt = (press: MouseEvent, subject: Subject): void => {
    press.preventDefault()
    open({ subject, x: press.clientX, y: press.clientY })
  }
  return { openAt, close, use }
}
