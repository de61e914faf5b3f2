import { reconnectDelay } from '../../../domain/machines/reconnecting'

/**
 * Runs an attempt once: after its delay, or as soon as the window gets the focus or the computer a network. What
 * Chromium takes for none may still lead to a server. Returns how to call it off.
 */
export function scheduleReconnect(attempt: number, run: () => void): () => void {
  const ended = new AbortController()
  const cancel = () => {
    clearTimeout(timer)
    ended.abort()
  }
  const runNow = () => {
    cancel()
    run()
  }
  const timer = setTimeout(runNow, reconnectDelay(attempt))
  for (const event of ['focus', 'online']) addEventListener(event, runNow, { signal: ended.signal })
  return cancel
}
