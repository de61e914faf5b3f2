import type { PageEvent } from '../../shell/browser-page'
import { inTime } from '../../shell/in-time'
import type { BrowserView } from '../browser/browser-view'
import { NAVIGATION_WAIT_MS } from './settle-browser-page'

/** Settles when a page that has just been made shows its address, or has failed to: until then there is nothing to see. */
export async function firstDocument(view: BrowserView): Promise<void> {
  if (view.page.state.url !== '' || view.snapshot().followedURL === null) return
  await untilHeard(view, event => event.type === 'load' && hasLoaded(view))
}

/** Settles when a page shows the address that its tab has just been given, or has failed to. */
export async function nextDocument(view: BrowserView, address: string): Promise<void> {
  // Nobody leads a page to where it is, or has come from.
  if ([view.page.state.url, view.snapshot().followedURL].includes(address)) return
  let hasStarted = false
  await untilHeard(view, event => {
    if (event.type === 'load') hasStarted = true
    return (hasStarted && hasLoaded(view)) || event.type === 'moved'
  })
}

function hasLoaded({ page }: BrowserView): boolean {
  return !page.state.loading
}

async function untilHeard({ page }: BrowserView, isAwaited: (event: PageEvent) => boolean): Promise<void> {
  let stop = () => {}
  const heard = new Promise<void>(resolve => {
    stop = page.events(event => {
      if (event.type === 'gone' || isAwaited(event)) resolve()
    })
  })
  await inTime(heard, NAVIGATION_WAIT_MS)
  stop()
}
