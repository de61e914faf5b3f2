import { afterRelease } from './after-release'

/** For the release that ends a drag: keeps its click from pressing whatever lies there. */
export function swallowNextClick(): void {
  const listening = new AbortController()
  const swallow = (event: MouseEvent): void => {
    event.preventDefault()
    event.stopPropagation()
    listening.abort()
  }
  addEventListener('click', swallow, { capture: true, signal: listening.signal })
  // That click comes in the same turn as the release, if it comes at all.
  afterRelease(() => listening.abort())
}

/** For a drag that ends while the button is still down. */
export function swallowClickOfNextRelease(): void {
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  const stop = () => listening.abort()
  addEventListener('pointerup', swallowNextClick, options)
  addEventListener('pointerup', stop, options)
  // The release is not heard when it happens outside the window.
  addEventListener('pointerdown', stop, options)
}
