/** Keeps the click that follows the release of a drag from pressing whatever lies there. */
export function swallowNextClick(): void {
  const listening = new AbortController()
  const swallow = (event: MouseEvent): void => {
    event.preventDefault()
    event.stopPropagation()
    listening.abort()
  }
  addEventListener('click', swallow, { capture: true, signal: listening.signal })
  // That click comes in the same turn as the release, if it comes at all.
  setTimeout(() => listening.abort())
}
