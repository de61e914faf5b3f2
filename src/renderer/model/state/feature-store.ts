import { useStore } from 'zustand'
import { subscribeWithSelector } from 'zustand/middleware'
import { createStore } from 'zustand/vanilla'

/** A store like the shell's, for what only one feature reads. Components read it with `use`. */
export function featureStore<State>(initialState: () => State) {
  const store = createStore<State>()(subscribeWithSelector(initialState))
  resets.push(() => store.setState(initialState(), true))
  return Object.assign(store, { use: <Value>(select: (state: State) => Value) => useStore(store, select) })
}

const resets: (() => void)[] = []

/** Lets all features begin as in a new page. */
export function resetFeatureStores(): void {
  for (const reset of resets) reset()
}
