import type { Protocol } from 'devtools-protocol'
import { parseWebAddress } from '../../domain/web-address'
import type { SiteConnection } from '../browser-page'
import type { Target } from '../chromium/browser'
import type { Off } from '../subscription'

/** Gives how the page's present document has been reached, or null when that has not been seen. */
export function observeBrowserSite(
  { session, info }: Target,
  watchNetwork: () => Off,
): () => SiteConnection | null {
  /** By the loads of documents, most of which arrive. */
  const responses = new Map<string, SiteConnection>()
  let present = { loaderId: '', origin: '' }
  let isNavigating = false
  let release: Off | undefined
  const stopWatching = () => {
    release?.()
    release = undefined
  }

  session.on('Page.frameStartedNavigating', ({ frameId, navigationType }) => {
    if (frameId !== info.targetId || /sameDocument/i.test(navigationType)) return
    isNavigating = true
    release ??= watchNetwork()
  })
  session.on('Network.responseReceived', ({ type, frameId, loaderId, response }) => {
    if (frameId !== info.targetId) return
    if (type === 'Document') {
      responses.set(loaderId, connectionOf(response))
      // Before the document asks for more: Chromium would tell of each request, which takes time.
      stopWatching()
    } else if (
      loaderId === present.loaderId &&
      !responses.has(loaderId) &&
      parseWebAddress(response.url)?.origin === present.origin
    ) {
      responses.set(loaderId, connectionOf(response))
      if (!isNavigating) stopWatching()
    }
  })
  session.on('Page.frameNavigated', ({ frame }) => {
    if (frame.parentId) return
    isNavigating = false
    const { loaderId, url, unreachableUrl } = frame
    present = { loaderId: unreachableUrl ? '' : loaderId, origin: parseWebAddress(url)?.origin ?? '' }
    for (const loaderId of responses.keys()) if (loaderId !== present.loaderId) responses.delete(loaderId)
    if (!unreachableUrl && !responses.has(loaderId) && /^http:/i.test(url))
      responses.set(loaderId, { url, isSecure: false, certificate: null })
    // A quick server may have answered before it was watched. What else the document loads from it tells the same.
    if (unreachableUrl || responses.has(loaderId)) stopWatching()
  })
  session.on('Page.frameStoppedLoading', ({ frameId }) => {
    if (frameId === info.targetId && !isNavigating) stopWatching()
  })
  return () => responses.get(present.loaderId) ?? null
}

function connectionOf({ url, securityState, securityDetails }: Protocol.Network.Response): SiteConnection {
  if (!securityDetails) return { url, isSecure: false, certificate: null }
  const { subjectName: subject, issuer, validFrom, validTo, protocol, cipher } = securityDetails
  return {
    url,
    isSecure: securityState === 'secure',
    certificate: { subject, issuer, validFrom, validTo, protocol, cipher },
  }
}
