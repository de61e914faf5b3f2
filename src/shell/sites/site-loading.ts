import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol'
import { errorMessage } from '../../domain/error-message'
import { withoutLogin } from '../../domain/web-address'
import type { PageEvent } from '../browser-page'
import type { Target } from '../chromium/browser'
import { connectionFailure } from '../network/proxy'
import { createEvent } from '../subscription'

/** How the window's page learns from Chromium why a load has failed. */
interface AbortedLoad {
  url: string
  code: number
  reason: string
}

interface LoadingState {
  url: string
  title: string
  loading: boolean
  back: boolean
  forward: boolean
}

/** What Chromium says when the proxy could not connect. */
const PROXY_FAILURES = ['ERR_TUNNEL_CONNECTION_FAILED', 'ERR_EMPTY_RESPONSE', 'ERR_PROXY_CONNECTION_FAILED']

const FAILURE_CODES = {
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_CONNECTION_REFUSED: -102,
  ERR_CONNECTION_TIMED_OUT: -118,
  ERR_ADDRESS_UNREACHABLE: -109,
  ERR_INTERNET_DISCONNECTED: -106,
  ERR_EMPTY_RESPONSE: -324,
  ERR_INVALID_HTTP_RESPONSE: -370,
}

/** Follows the loads of a browser page, and tells of them in their order. */
export class SiteLoading {
  readonly state: LoadingState = { url: '', title: '', loading: false, back: false, forward: false }
  readonly #page: Target
  readonly #partition: string
  readonly #emit: (event: PageEvent) => void
  readonly #hearAborts: () => Promise<unknown>
  #lastAborted: AbortedLoad | undefined
  #last: Promise<unknown> = Promise.resolve()
  #isFollowing = false
  #hasArrived = false
  #hasFailed = false

  /** `hearAborts` settles when the window's page has told of all loads that have failed so far. */
  constructor(
    page: Target,
    partition: string,
    emit: (event: PageEvent) => void,
    hearAborts: () => Promise<unknown>,
  ) {
    this.#page = page
    this.#partition = partition
    this.#emit = emit
    this.#hearAborts = hearAborts
    const { session, info } = page
    const isPage = (frameId: string) => frameId === info.targetId
    session.on('Page.frameStartedNavigating', ({ frameId, url, navigationType }) => {
      if (isPage(frameId) && !/sameDocument/i.test(navigationType))
        this.#follow(() => emit({ type: 'starts', url }))
    })
    session.on('Page.frameStartedLoading', ({ frameId }) => {
      if (isPage(frameId)) this.#follow(() => this.#load(true))
    })
    session.on('Page.frameNavigated', ({ frame }) => {
      if (!frame.parentId) this.#follow(() => this.#arrive(frame))
    })
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (isPage(frameId)) this.#follow(() => this.#arriveAt(url, true))
    })
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (isPage(frameId)) this.#follow(() => this.#load(false))
    })
  }

  get hasArrived(): boolean {
    return this.#hasArrived
  }

  /** Whether Chromium shows a page of its own in place of one that could not be loaded. */
  get hasFailed(): boolean {
    return this.#hasFailed
  }

  /** What came before concerned nobody. */
  begin(): void {
    this.#isFollowing = true
  }

  /** Settles when all that has happened so far has been told. */
  async caughtUp(): Promise<void> {
    await this.#last
  }

  hearAborted(load: AbortedLoad): void {
    // So end a load that gives way to another and a vain try of Chromium's own. Neither changes what the page shows.
    if (load.reason !== 'ERR_ABORTED') this.#lastAborted = load
  }

  #follow(work: () => unknown): void {
    if (!this.#isFollowing) return
    // An answer that never comes is no reason to fall silent: the session rejects it when the page ends.
    this.#last = this.#last.then(work).catch(() => {})
  }

  async #load(on: boolean): Promise<void> {
    if (on === this.state.loading) return
    if (!on) {
      // The first document of a popup comes before its session can tell.
      if (!this.#hasArrived) await this.#arriveAtPresent()
      await this.#readHistory()
    }
    this.state.loading = on
    this.#emit({ type: 'loading', on })
    // Chromium tries by itself whether a failed page can be loaded by now, and is silent when it cannot.
    if (!on && !this.#hasFailed) this.#emit({ type: 'loaded' })
  }

  async #arriveAtPresent(): Promise<void> {
    const { frameTree } = await this.#page.session.send('Page.getFrameTree')
    await this.#arrive(frameTree.frame)
  }

  /** Chromium shows a page of its own in place of what could not be loaded. That is no address. */
  async #arrive({ url, urlFragment = '', unreachableUrl }: Protocol.Page.Frame): Promise<void> {
    if (!unreachableUrl) return this.#arriveAt(url + urlFragment, false)
    this.#hasFailed = true
    await this.#readHistory()
    const { code, name } = await this.#reasonFor(unreachableUrl)
    this.#emit({ type: 'failed', code, name, url: withoutLogin(unreachableUrl) })
  }

  async #arriveAt(address: string, sameDocument: boolean): Promise<void> {
    const url = withoutLogin(address)
    await this.#readHistory()
    this.state.url = url
    if (!sameDocument) this.#hasFailed = false
    this.#emit({ type: 'arrived', url, sameDocument })
  }

  async #readHistory(): Promise<void> {
    const { session } = this.#page
    // What the page showed before its first site is no place to go back to.
    if (!this.#hasArrived) await whenShown(() => session.send('Page.resetNavigationHistory'))
    this.#hasArrived = true
    const { currentIndex, entries } = await whenShown(() => session.send('Page.getNavigationHistory'))
    this.state.back = currentIndex > 0
    this.state.forward = currentIndex < entries.length - 1
    this.state.title = entries[currentIndex]?.title ?? ''
  }

  async #reasonFor(url: string): Promise<{ code: number; name: string }> {
    await this.#hearAborts()
    const { code, reason: name } =
      this.#lastAborted?.url === url ? this.#lastAborted : { code: -2, reason: 'ERR_FAILED' }
    this.#lastAborted = undefined
    const cause = PROXY_FAILURES.includes(name) && connectionFailure(this.#partition, url)
    return cause ? { code: FAILURE_CODES[cause], name: cause } : { code, name }
  }
}

/** Follows what a page loads from now on. */
export function watchLoads({ session, info, ended }: Target) {
  /** The site begins some by itself, also just before the one that is awaited. */
  const begun: string[] = []
  let lastFinished = -1
  let isBusy = false
  let hasStopped = false
  let hasGone = false
  const changed = createEvent()

  const leave = () => {
    hasGone = true
    changed.emit()
  }
  /** Until the new document is there, it is the old one that has stopped. */
  const findStopped = async () => {
    const hasBegun = begun.length > 0
    const { frameTree } = await session.send('Page.getFrameTree')
    if (isBusy) return
    lastFinished = Math.max(lastFinished, begun.indexOf(frameTree.frame.loaderId))
    hasStopped ||= hasBegun
    changed.emit()
  }
  const offs = [
    session.on('Page.frameStartedNavigating', ({ frameId, loaderId }) => {
      if (frameId === info.targetId) begun.push(loaderId)
    }),
    session.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId === info.targetId) isBusy = true
    }),
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId !== info.targetId) return
      isBusy = false
      findStopped().catch(leave)
    }),
    session.on('Inspector.targetCrashed', leave),
    ended(leave),
  ]
  return {
    /** Settles at the end of a load, or of the first, which may bring no document, and when the page has gone. */
    async finished(loaderId?: string): Promise<void> {
      const isOver = () => (loaderId ? lastFinished >= begun.indexOf(loaderId) : hasStopped)
      while (!hasGone && !isOver()) {
        await new Promise<void>(resolve => offs.push(changed.on(resolve)))
      }
    },
    forget(): void {
      for (const off of offs) off()
    },
  }
}

const NEXT_TRY_MS = 5
const MOST_TRIES = 100

/** The page tells of a new document a moment before the browser has changed to it, and has no history until then. */
async function whenShown<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  for (let tries = 1; ; tries++) {
    try {
      return await ask()
    } catch (error) {
      if (tries === MOST_TRIES || !/active page/.test(errorMessage(error))) throw error
      await sleep(NEXT_TRY_MS)
    }
  }
}
