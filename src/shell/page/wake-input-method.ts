import { focusedElement } from './focused-frame'

const waking = new WeakSet<HTMLElement>()

/**
 * A field that a site has focused before its document got the keyboard, or got it back, has no input method in Chromium, so
 * nobody could write Chinese, Japanese or Korean there. It gets one as soon as it seems to want another keyboard for a
 * moment.
 */
export function wakeInputMethod(): void {
  // There may be no body yet.
  const field: HTMLElement | null = focusedElement()
  if (!field || waking.has(field) || field instanceof HTMLFormElement || !field.matches(':read-write')) return
  waking.add(field)
  const present = field.getAttribute('inputmode')
  field.setAttribute('inputmode', present === 'search' ? 'text' : 'search')
  // Chromium compares what it has drawn.
  requestAnimationFrame(() =>
    requestAnimationFrame(() => {
      if (present === null) field.removeAttribute('inputmode')
      else field.setAttribute('inputmode', present)
      waking.delete(field)
    }),
  )
}
