import { inTime } from '../../shell/in-time'
import type { BrowserView } from '../browser/browser-view'
import { NAVIGATION_WAIT_MS } from './settle-browser-page'

/** Settles when a page that has just been made shows its address, or has failed to: until then there is nothing to see. */
export async function firstDocument(view: BrowserView): Promise<void> {
  const { page } = view
  if (page.state.url !== '' || view.snapshot().followedURL === null) return
  let stop = () => {}
  const loaded = new Promise<void>(resolve => {
    stop = page.events(event => {
      if (event.type === 'gone' || (event.type === 'loading' && !event.on)) resolve()
    })
  })
  await inTime(loaded, NAVIGATION_WAIT_MS)
  stop()
}
