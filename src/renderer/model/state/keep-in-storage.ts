import type { StoreApi } from 'zustand/vanilla'

/** Brings a field of a store back as it was stored, stores each change, and takes over those of other windows. */
export function keepInStorage<State, Field extends keyof State>(
  store: StoreApi<State>,
  field: Field,
  key: string,
  read: (text: string | null) => State[Field],
): () => void {
  let stored: State[Field]
  const takeStored = () => {
    stored = read(localStorage.getItem(key))
    store.setState(state => ({ ...state, [field]: stored }))
  }
  const follow = (change: StorageEvent) => {
    if (change.key === key) takeStored()
  }
  takeStored()
  addEventListener('storage', follow)
  const stopStoring = store.subscribe((state, before) => {
    if (state[field] === before[field] || state[field] === stored) return
    try {
      localStorage.setItem(key, JSON.stringify(state[field]))
    } catch (failure) {
      // A full storage must not keep the user from going on.
      reportError(failure)
    }
  })
  return () => {
    removeEventListener('storage', follow)
    stopStoring()
  }
}
