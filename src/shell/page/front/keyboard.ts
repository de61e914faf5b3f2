import type { Off } from '../../subscription'
import { isBrowserAction } from '../browser-action'

type TakeKey = (event: KeyboardEvent) => void

/** The last one has the keys. */
let owners: readonly TakeKey[] = []

/**
 * Must be called before any other script listens: what the shell has opened gets the keys, and the page's
 * shortcuts stay quiet meanwhile.
 */
export function watchKeyboard(): void {
  for (const type of ['keydown', 'keypress', 'keyup'] as const) {
    addEventListener(
      type,
      event => {
        const owner = owners.at(-1)
        // A key without a name brings an editing command, chosen before the next menu was opened.
        if (!owner || !event.key) return
        event.stopImmediatePropagation()
        if (isBrowserAction(event)) event.preventDefault()
        if (type !== 'keydown') return
        // A key that is held since before a question has come is no answer to it.
        if (event.repeat && event.key === 'Enter') {
          event.preventDefault()
          return
        }
        owner(event)
        // The rest of a key that has closed it would press the button that has the focus again.
        if (owners.at(-1) !== owner) event.preventDefault()
      },
      true,
    )
  }
}

/** Gives the keyboard to something that has been opened, until it is closed. What lies below it then has it again. */
export function takeKeyboard(take: TakeKey): Off {
  owners = [...owners, take]
  return () => {
    owners = owners.filter(owner => owner !== take)
  }
}
