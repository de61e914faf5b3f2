import { reconnectDelay } from '../../../domain/machines/reconnecting'

/**
 * Runs an attempt once: after its delay, or as soon as the window gets the focus. What needs a network waits while
 * there is none, and runs when it comes back. Returns how to call it off.
 */
export function scheduleReconnect(attempt: number, run: () => void, waitForNetwork: boolean): () => void {
  const ended = new AbortController()
  const isOffline = () => waitForNetwork && !navigator.onLine
  let timer: ReturnType<typeof setTimeout> | undefined

  const cancel = () => {
    clearTimeout(timer)
    ended.abort()
  }
  const runNow = () => {
    if (isOffline()) return
    cancel()
    run()
  }

  addEventListener('focus', runNow, { signal: ended.signal })
  if (waitForNetwork) {
    addEventListener('online', runNow, { signal: ended.signal })
    addEventListener('offline', () => clearTimeout(timer), { signal: ended.signal })
  }
  if (!isOffline()) timer = setTimeout(runNow, reconnectDelay(attempt))
  return cancel
}
