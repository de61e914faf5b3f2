import { browserSession, targetAttached } from '../chromium/browser'
import type { On } from '../subscription'

/** The developer tools of a page, in a window of their own. */
export class DeveloperTools {
  readonly #pageId: string
  readonly #tell: (areOpen: boolean) => void
  #close: (() => void) | undefined

  constructor(pageId: string, tell: (areOpen: boolean) => void) {
    this.#pageId = pageId
    this.#tell = tell
  }

  /** True when they are open now. */
  async toggle(): Promise<boolean> {
    if (this.#close) {
      this.close()
      return false
    }
    const { close, closed } = await openTools(this.#pageId)
    this.#close = close
    this.#tell(true)
    closed(() => {
      this.#close = undefined
      this.#tell(false)
    })
    return true
  }

  close(): void {
    this.#close?.()
  }
}

async function openTools(pageId: string): Promise<{ close(): void; closed: On }> {
  const browser = await browserSession()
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
