import type { KeyboardEvent } from 'react'

/** Opens the whole value. The same press must not reach the button that closes it again. */
export function inspectOnEnter(press: KeyboardEvent, inspect: () => void): void {
  if (press.key !== 'Enter') return
  press.preventDefault()
  inspect()
}
