import type { SiteCaller } from '../site-messages'
import type { ControlledFrame, SiteRequestEvent } from './controlled-frame'

const NEXT_LOOK_MS = 5
const MOST_LOOKS = 200

interface Call {
  id: string
  method: string
  url: string
  isPage: boolean
  isInFrame: boolean
  frameId: number
  parentFrameId: number
  /** The document that asks was still to come into its place. */
  isEarly: boolean
  /** Of the whole page. Nothing until that has such a document. */
  origin?: string
}

interface Frame {
  around: number
  /** Of all that it was to show before the present load. */
  origins: Set<string>
  /** The request of that. */
  loadId: string
  /** What that has been led to. */
  loaded: Set<string>
}

/** Who asks for something in a site. A server cannot tell when they hide that, and Chromium knows. */
export class SiteCallers {
  /** By the requests that are not over. The programs of this computer are rarely encrypted. */
  readonly #calls = new Map<string, Call>()
  readonly #frames = new Map<number, Frame>()
  readonly #listeners: [EventTarget, string, (event: Event) => void][] = []

  constructor(
    { request }: ControlledFrame,
    private readonly originOfPage: () => string | null,
  ) {
    const calls = request.createWebRequestInterceptor({ urlPatterns: ['http://*/*', 'ws://*/*'] })
    const frames = request.createWebRequestInterceptor({
      urlPatterns: ['*://*/*'],
      resourceTypes: ['sub-frame'],
    })
    this.#listen(calls, 'beforerequest', event => this.#hear(event))
    this.#listen(calls, 'completed', event => this.#calls.delete(event.request.id))
    this.#listen(calls, 'erroroccurred', event => this.#calls.delete(event.request.id))
    this.#listen(frames, 'beforerequest', event => this.#noteFrame(event))
  }

  /** Of an unencrypted address. */
  async of(method: string, url: string): Promise<SiteCaller[]> {
    const find = () => [...this.#calls.values()].filter(call => call.method === method && call.url === url)
    for (let looks = 0; looks < MOST_LOOKS && find().some(({ origin }) => origin === undefined); looks++)
      await new Promise(resolve => setTimeout(resolve, NEXT_LOOK_MS))
    return find().map(call => ({
      isPage: call.isPage,
      origins: [call.origin ?? '', ...this.#originsAround(call)],
    }))
  }

  /** The page has its next document, which may have asked for something before. */
  noteDocument(): void {
    for (const call of this.#calls.values()) call.origin ??= this.originOfPage() ?? ''
  }

  /** Chromium keeps all that these know until they are removed. */
  close(): void {
    for (const [interceptor, type, hear] of this.#listeners) interceptor.removeEventListener(type, hear)
  }

  #listen(interceptor: EventTarget, type: string, hear: (event: SiteRequestEvent) => void): void {
    const listener = (event: Event) => hear(event as SiteRequestEvent)
    interceptor.addEventListener(type, listener)
    this.#listeners.push([interceptor, type, listener])
  }

  #hear(event: SiteRequestEvent): void {
    const { request, frameId, parentFrameId, frameType, documentLifecycle } = event
    const isInFrame = frameType !== 'outermost-frame'
    const isEarly = !documentLifecycle
    // What a document asks for last comes when the page may have another one, and what it asks for first before it has it.
    const isLeaving = !isEarly && documentLifecycle !== 'active'
    const page = isEarly && !isInFrame ? null : this.originOfPage()
    this.#noteFrame(event)
    this.#calls.set(request.id, {
      id: request.id,
      method: request.method,
      // As a server gets it, without a login.
      url: request.url.replace(/#.*/s, '').replace(/^(\w+:\/\/)[^/?]*@/, '$1'),
      isPage: request.type === 'main-frame',
      isInFrame,
      frameId,
      parentFrameId,
      isEarly,
      origin: isLeaving ? '' : (page ?? (request.type === 'main-frame' ? '' : undefined)),
    })
  }

  #noteFrame({ request, frameId, parentFrameId, documentLifecycle }: SiteRequestEvent): void {
    if (!documentLifecycle) return
    const created = {
      around: parentFrameId,
      origins: new Set<string>(),
      loadId: '',
      loaded: new Set<string>(),
    }
    const frame = this.#frames.get(frameId) ?? created
    this.#frames.set(frameId, frame)
    if (request.type !== 'sub-frame') return
    if (request.id !== frame.loadId) {
      for (const origin of frame.loaded) frame.origins.add(origin)
      frame.loaded.clear()
      frame.loadId = request.id
    }
    frame.loaded.add(new URL(request.url).origin)
  }

  /**
   * A frame without an address of its own, such as one in a sandbox, belongs to what is around it. While its document is
   * still to come, Chromium calls it by another number: then it may be any in its place. Where a load is led to is asked for by
   * whoever has begun it.
   */
  #originsAround({ id, isInFrame, frameId, parentFrameId, isEarly }: Call): string[] {
    if (!isInFrame) return []
    const beside = [...this.#frames.values()].filter(({ around }) => around === parentFrameId)
    const own = isEarly ? beside : [this.#frames.get(frameId)]
    const origins = own.flatMap(frame => (frame ? originsOf(frame, id) : []))
    return [...origins, ...this.#originsFrom(parentFrameId)]
  }

  #originsFrom(frameId: number): string[] {
    if (frameId === 0) return []
    const frame = this.#frames.get(frameId)
    if (frame) return [...originsOf(frame), ...this.#originsFrom(frame.around)]
    // One that has asked for nothing yet may lie in any of them.
    return [...this.#frames.values()].flatMap(frame => originsOf(frame))
  }
}

function originsOf({ origins, loadId, loaded }: Frame, call = ''): string[] {
  return [...origins, ...(call === loadId ? [] : loaded)]
}
