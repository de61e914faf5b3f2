import { OPENING_EVENT } from './site-report'

type Listener = Parameters<Window['addEventListener']>

/**
 * A site can take all listeners off its window with `document.open`, while the document and the scripts beside it live
 * on. Those of this world come back.
 */
export function keepListeners(): void {
  const { addEventListener: add, removeEventListener: remove } = window
  let kept: Listener[] = []
  window.addEventListener = (...listener: Listener) => {
    kept.push(listener)
    add.apply(window, listener)
  }
  window.removeEventListener = (...removed: Listener) => {
    kept = kept.filter(([type, callback]) => type !== removed[0] || callback !== removed[1])
    remove.apply(window, removed)
  }
  navigation.addEventListener(OPENING_EVENT, () => {
    for (const listener of kept) add.apply(window, listener)
  })
}
