import type { ShellState } from './shell-state'
import { shell } from './shell-store'

/** Brings a field of the page's state back as it was stored, and stores each change. */
export function keepInStorage<Field extends keyof ShellState>(
  field: Field,
  key: string,
  read: (text: string | null) => ShellState[Field],
): () => void {
  shell.setState({ [field]: read(localStorage.getItem(key)) })
  return shell.subscribe(
    state => state[field],
    value => {
      try {
        localStorage.setItem(key, JSON.stringify(value))
      } catch (failure) {
        // A full storage must not keep the user from going on.
        reportError(failure)
      }
    },
  )
}
