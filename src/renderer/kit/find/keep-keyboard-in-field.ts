import type { MouseEvent } from 'react'

/** For the press of a button beside a field, in which the user goes on typing. */
export function keepKeyboardInField(press: MouseEvent): void {
  press.preventDefault()
}
