import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol'
import { asOne } from '../../domain/as-one'
import type { BrowserLoadError } from '../../domain/browser/browser-load-error'
import { errorMessage } from '../../domain/error-message'
import { withoutLogin } from '../../domain/web-address'
import type { Load, PageEvent } from '../browser-page'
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
  failure: BrowserLoadError | null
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

/** Follows the loads of a browser page, each to its one end, and tells of them in their order. */
export class SiteLoading {
  readonly state: LoadingState = {
    url: '',
    title: '',
    loading: false,
    back: false,
    forward: false,
    failure: null,
  }
  readonly #page: Target
  readonly #partition: string
  readonly #emit: (event: PageEvent) => void
  readonly #hasAborted: () => Promise<boolean>
  /** The loads that have not come to their end, oldest first. */
  #open: Load[] = []
  /** What the page shows. */
  #present: Load | undefined
  /** The entries of its history to which a script of the present document has given their addresses. */
  readonly #renamed = new Set<number>()
  /** Those that are answers to forms which the site has sent from this page. */
  readonly #answers = new Set<number>()
  #sentTo: string | undefined
  /** The present one. */
  #entry = 0
  /** The present document waits for nothing more. */
  #isComplete = false
  /** The documents that have told that they are there, and wait for their turn here. */
  readonly #told = new Set<string>()
  readonly #toldOf = createEvent()
  readonly #begun = createEvent<Load>()
  readonly #arrived = createEvent()
  readonly #ended = createEvent<Load>()
  readonly #moved = createEvent()
  #lastFailure: AbortedLoad | undefined
  #last: Promise<unknown> = Promise.resolve()
  #isFollowing = false
  #hasArrived = false

  /**
   * `hasAborted` tells whether the newest load has brought no document. By then the window's page has told of all loads
   * that have failed so far.
   */
  constructor(
    page: Target,
    partition: string,
    emit: (event: PageEvent) => void,
    hasAborted: () => Promise<boolean>,
  ) {
    this.#page = page
    this.#partition = partition
    this.#emit = emit
    this.#hasAborted = hasAborted
    const { session, info } = page
    const isPage = (frameId: string) => frameId === info.targetId
    session.on('Page.frameRequestedNavigation', ({ frameId, reason, url }) => {
      if (!isPage(frameId) || reason !== 'formSubmissionPost') return
      this.#inTurn(() => {
        this.#sentTo = withoutLogin(url)
      })
    })
    session.on('Page.frameStartedNavigating', ({ frameId, loaderId, url, navigationType }) => {
      if (!isPage(frameId) || /sameDocument/i.test(navigationType)) return
      this.#emit({ type: 'leaving' })
      if (/^mailto:/i.test(url)) return
      const load: Load = { id: loaderId, url, phase: 'begun' }
      this.#begun.emit(load)
      this.#inTurn(() => this.#begin(load))
    })
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return
      this.#arrived.emit()
      this.#told.add(frame.loaderId)
      this.#toldOf.emit()
      this.#inTurn(() => {
        this.#told.delete(frame.loaderId)
        return this.#arrive(frame)
      })
    })
    session.on('Page.navigatedWithinDocument', ({ frameId, url, navigationType }) => {
      if (isPage(frameId)) this.#inTurn(() => this.#move(url, navigationType))
    })
    session.on('Page.lifecycleEvent', ({ frameId, loaderId, name }) => {
      if (isPage(frameId) && /^(commit|load)$/.test(name))
        this.#inTurn(() => this.#hearDocument(loaderId, name === 'load'))
    })
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (!isPage(frameId)) return
      this.#arrived.emit()
      this.#inTurn(() => this.#stop())
    })
    const leave = () => {
      this.#inTurn(() => {
        for (const load of this.#open) this.#end(load, 'nothing came')
      })
    }
    session.on('Inspector.targetCrashed', () => {
      this.state.failure = { code: -2, description: 'ERR_FAILED' }
      leave()
    })
    page.ended(leave)
  }

  get hasArrived(): boolean {
    return this.#hasArrived
  }

  /** Told at the very moment, before what the page's loads have been through until then. */
  get begun() {
    return this.#begun.on
  }
  /** The same when its document is there, or none comes. */
  get arrived() {
    return this.#arrived.on
  }
  get ended() {
    return this.#ended.on
  }

  /** What the page shows; an address that could not be loaded, too. */
  get present(): Load | undefined {
    return this.#present
  }

  /** To load it anew asks for that address, however the document has come. */
  get isRenamed(): boolean {
    return this.#renamed.has(this.#entry)
  }

  /** For answers of service workers, of whose requests the window's page does not hear. */
  get isAnswerToForm(): boolean {
    return this.#answers.has(this.#entry)
  }

  /** What came before concerned nobody. */
  begin(): void {
    this.state.url = ''
    this.#isFollowing = true
  }

  hearAborted(load: AbortedLoad): void {
    // A load that gives way to another ends so, and one that brings a file or nothing.
    if (load.reason === 'ERR_ABORTED') this.#inTurn(() => this.#endAborted())
    else this.#lastFailure = load
  }

  /** Gives the end of the load that `ask` names. Without a name the page goes only to another place in its document. */
  async endOf(ask: () => Promise<string | undefined>): Promise<Load | undefined> {
    const ended = new Map<string | undefined, Load | undefined>()
    let hear = () => {}
    const end = (id?: string, load?: Load) => {
      ended.set(id, load)
      hear()
    }
    const off = asOne(
      this.#ended.on(load => end(load.id, load)),
      this.#moved.on(() => end()),
    )
    try {
      const id = await ask()
      while (!ended.has(id)) {
        await new Promise<void>(resolve => {
          hear = resolve
        })
      }
      return ended.get(id)
    } finally {
      off()
    }
  }

  #inTurn(work: () => unknown): void {
    // An answer that never comes is no reason to fall silent: the session rejects it when the page ends.
    this.#last = this.#last.then(work).catch(() => {})
  }

  #begin(load: Load): void {
    this.#open.push(load)
    this.#tell(load)
  }

  /** Chromium shows a page of its own in place of what could not be loaded. */
  async #arrive({ loaderId, url, urlFragment = '', unreachableUrl }: Protocol.Page.Frame): Promise<void> {
    if (loaderId === this.#present?.id) return
    const index = this.#open.findIndex(({ id }) => id === loaderId)
    const load: Load = this.#open[index] ?? { id: loaderId, url, phase: 'begun' }
    if (index < 0) {
      this.#begun.emit(load)
      // Nobody has to wait for what is there.
      this.#arrived.emit()
    }
    const replaced = this.#open.slice(0, Math.max(index, 0))
    load.url = withoutLogin(unreachableUrl ?? url + urlFragment)
    this.#present = load
    this.#isComplete = false
    for (const earlier of replaced) this.#end(earlier, 'replaced')
    this.#renamed.clear()
    await this.#readHistory()
    if (load.url === this.#sentTo) this.#answers.add(this.#entry)
    this.#sentTo = undefined
    if (unreachableUrl) load.failure = await this.#reasonFor(unreachableUrl)
    this.state.url = load.url
    this.state.failure = load.failure ?? null
    if (load.failure) {
      this.#end(load, 'failed')
    } else {
      load.phase = 'shown'
      if (index < 0) this.#open.unshift(load)
      this.#tell(load)
    }
  }

  async #move(
    address: string,
    how: Protocol.Page.NavigatedWithinDocumentEvent['navigationType'],
  ): Promise<void> {
    const { isRenamed, isAnswerToForm } = this
    await this.#readHistory()
    if (how === 'fragment' && isAnswerToForm) this.#answers.add(this.#entry)
    if (how === 'historyApi' || (how === 'fragment' && isRenamed)) this.#renamed.add(this.#entry)
    this.state.url = withoutLogin(address)
    if (this.#isFollowing) this.#emit({ type: 'moved', url: this.state.url })
    this.#moved.emit()
  }

  /** The first document of a popup comes before its session can tell, and may have begun before this object. */
  async #hearDocument(loaderId: string, isComplete: boolean): Promise<void> {
    const isUnknown = !this.#present && this.#open.length === 0
    if (isUnknown || this.#open.some(({ id, phase }) => id === loaderId && phase === 'begun'))
      await this.#arriveAtPresent(loaderId)
    if (isComplete && loaderId === this.#present?.id) await this.#complete()
  }

  /** A busy document does not answer for as long as it likes, but has told of itself. */
  async #arriveAtPresent(loaderId?: string): Promise<void> {
    if (this.#told.size > 0) return
    let stop = () => {}
    const told = new Promise<undefined>(resolve => {
      stop = this.#toldOf.on(() => resolve(undefined))
    })
    const asked = whenShown(() => this.#page.session.send('Page.getFrameTree'))
    const frame = (await Promise.race([asked, told]).finally(stop))?.frameTree.frame
    if (!frame) return
    const isFirst = frame.loaderId === loaderId && !/^(about:blank)?$/.test(frame.url)
    if (isFirst || this.#open.some(({ id }) => id === frame.loaderId)) await this.#arrive(frame)
  }

  /** While another document is on its way, it may be the present one that has stopped. */
  async #stop(): Promise<void> {
    await this.#endAborted()
    await this.#complete()
  }

  async #endAborted(): Promise<void> {
    // The document that comes next ends all that was on its way before.
    if (this.#told.size > 0) return
    const isOnItsWay = ({ id, phase }: Load) => phase === 'begun' && !this.#told.has(id)
    if (!this.#open.some(isOnItsWay) || !(await this.#hasAborted())) return
    await this.#arriveAtPresent()
    for (const load of this.#open.filter(isOnItsWay)) this.#end(load, 'nothing came')
    if (this.#isComplete) await this.#complete()
  }

  async #complete(): Promise<void> {
    this.#isComplete = true
    const [load, next] = this.#open
    // A document that goes on by itself gives way before it is over.
    if (load?.phase !== 'shown' || next) return
    await this.#readHistory()
    this.#end(load, 'over')
  }

  #end(load: Load, phase: Load['phase']): void {
    this.#open = this.#open.filter(other => other !== load)
    load.phase = phase
    this.#tell(load)
    this.#ended.emit(load)
  }

  #tell(load: Load): void {
    if (!this.#isFollowing) return
    this.state.loading = this.#open.length > 0
    this.#emit({ type: 'load', load: { ...load } })
  }

  async #readHistory(): Promise<void> {
    if (!this.#isFollowing) return
    const { session } = this.#page
    // What the page showed before its first site is no place to go back to.
    if (!this.#hasArrived) await whenShown(() => session.send('Page.resetNavigationHistory'))
    this.#hasArrived = true
    const { currentIndex, entries } = await whenShown(() => session.send('Page.getNavigationHistory'))
    this.state.back = currentIndex > 0
    this.state.forward = currentIndex < entries.length - 1
    this.state.title = entries[currentIndex]?.title ?? ''
    this.#entry = entries[currentIndex]?.id ?? 0
  }

  async #reasonFor(url: string): Promise<BrowserLoadError> {
    await this.#hasAborted()
    const { code, reason: description } =
      this.#lastFailure?.url === url ? this.#lastFailure : { code: -2, reason: 'ERR_FAILED' }
    this.#lastFailure = undefined
    const cause = PROXY_FAILURES.includes(description) && connectionFailure(this.#partition, url)
    return cause ? { code: FAILURE_CODES[cause], description: cause } : { code, description }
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
