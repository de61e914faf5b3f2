import type { Off } from '../../subscription'
import { isBrowserAction } from '../browser-action'

type TakeKey = (event: KeyboardEvent) => void

let owner: TakeKey | undefined

/**
 * Must be called before any other script listens: what the shell has opened gets the keys, and the page's
 * shortcuts stay quiet meanwhile.
 */
export function watchKeyboard(): void {
  for (const type of ['keydown', 'keypress', 'keyup'] as const) {
    addEventListener(
      type,
      event => {
        if (!owner) return
        event.stopImmediatePropagation()
        if (isBrowserAction(event)) event.preventDefault()
        if (type === 'keydown') owner(event)
      },
      true,
    )
  }
}

/** Gives the keyboard to something that has been opened, until it is closed. */
export function takeKeyboard(take: TakeKey): Off {
  owner = take
  return () => {
    owner = undefined
  }
}
