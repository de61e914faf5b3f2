/**
 * Calls back once everybody has heard of the release that is under way, and of its click. A busy page comes to its
 * timers late, when the user may have pressed again: the next press does not wait for them.
 */
export function afterRelease(callBack: () => void): void {
  const waiting = new AbortController()
  const { signal } = waiting
  const end = (): void => {
    if (signal.aborted) return
    waiting.abort()
    callBack()
  }
  addEventListener('pointerdown', end, { capture: true, signal })
  setTimeout(end)
}
