import { targetAttached } from '../chromium/browser'
import type { Session } from '../chromium/protocol'
import type { On } from '../subscription'

interface DeveloperTools {
  close(): void
  closed: On
}

/** Opens the developer tools of a page in a window of their own. */
export async function watchTools(browser: Session, pageId: string): Promise<DeveloperTools> {
  return new Promise((resolve, reject) => {
    // Chromium does not say which window it has opened, and opens it at once.
    const stop = targetAttached.on(({ info, ended }) => {
      if (!info.url.startsWith('devtools:')) return
      stop()
      resolve({
        close: () => browser.send('Target.closeTarget', { targetId: info.targetId }),
        closed: ended,
      })
    })
    browser.send('Target.openDevTools', { targetId: pageId }).catch(error => {
      stop()
      reject(error)
    })
  })
}
