import type { SiteCaller } from '../site-messages'
import type { ControlledFrame, SiteRequestEvent } from './controlled-frame'

interface Call {
  method: string
  url: string
  frameId: number
  /** Of the whole page at that time. */
  origin: string
}

interface Frame {
  around: number
  /** Of all that it was ever to show. */
  origins: Set<string>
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
  of(method: string, url: string): SiteCaller[] {
    return [...this.#calls.values()]
      .filter(call => call.method === method && call.url === url)
      .map(({ frameId, origin }) => ({
        isInFrame: frameId !== 0,
        origins: [origin, ...this.#originsAround(frameId)],
      }))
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
    const { request, frameId, documentLifecycle } = event
    this.#noteFrame(event)
    // What a document asks for last comes when the page may have another one.
    const origin = (documentLifecycle === 'active' && this.originOfPage()) || ''
    const url = request.url.replace(/#.*/s, '')
    this.#calls.set(request.id, { method: request.method, url, frameId, origin })
  }

  #noteFrame({ request, frameId, parentFrameId }: SiteRequestEvent): void {
    const frame = this.#frames.get(frameId) ?? { around: parentFrameId, origins: new Set() }
    this.#frames.set(frameId, frame)
    if (request.type === 'sub-frame') frame.origins.add(new URL(request.url).origin)
  }

  /** A frame without an address of its own, such as one in a sandbox, belongs to what is around it. */
  #originsAround(frameId: number): string[] {
    if (frameId === 0) return []
    const frame = this.#frames.get(frameId)
    return frame ? [...frame.origins, ...this.#originsAround(frame.around)] : ['']
  }
}
