import type { KeyboardEvent } from 'react'
import { moveInMenu } from '../popups/move-in-menu'

/** The keys of a list that may be long: those of a menu move through its rows, and Tab leads past all that follow. */
export function moveInList(press: KeyboardEvent<HTMLElement>): void {
  moveInMenu(press)
  if (press.key !== 'Tab') return
  const buttons = [...press.currentTarget.querySelectorAll<HTMLElement>(':enabled')]
  // Chromium goes on from what has the keyboard by then.
  buttons.at(press.shiftKey ? 0 : -1)?.focus({ preventScroll: true })
}
