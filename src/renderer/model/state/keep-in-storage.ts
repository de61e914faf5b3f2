import type { StoreApi } from 'zustand/vanilla'

/** Brings a field of a store back as it was stored, and stores each change. */
export function keepInStorage<State, Field extends keyof State>(
  store: StoreApi<State>,
  field: Field,
  key: string,
  read: (text: string | null) => State[Field],
): () => void {
  store.setState(state => ({ ...state, [field]: read(localStorage.getItem(key)) }))
  return store.subscribe((state, before) => {
    if (state[field] === before[field]) return
    try {
      localStorage.setItem(key, JSON.stringify(state[field]))
    } catch (failure) {
      // A full storage must not keep the user from going on.
      reportError(failure)
    }
  })
}
