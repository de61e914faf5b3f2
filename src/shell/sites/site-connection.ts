import type { Protocol } from 'devtools-protocol'
import { parseWebAddress } from '../../domain/web-address'
import type { SiteConnection } from '../browser-page'
import type { Target } from '../chromium/browser'
import type { Off } from '../subscription'
import type { SiteLoading } from './site-loading'

/** Gives how the page's present document has been reached, or null when that has not been seen. */
export function observeBrowserSite(
  { session, info }: Target,
  loading: SiteLoading,
  watchNetwork: () => Off,
): () => SiteConnection | null {
  /** By the loads of documents, most of which arrive. */
  const responses = new Map<string, SiteConnection>()
  let release: Off | undefined
  const stopWatching = () => {
    release?.()
    release = undefined
  }
  loading.begun(() => {
    release ??= watchNetwork()
  })
  session.on('Network.responseReceived', ({ type, frameId, loaderId, response }) => {
    if (frameId !== info.targetId) return
    // A quick server may have answered before it was watched. What else the document loads from it tells the same.
    const isOfPresent = loaderId === loading.present?.id && !responses.has(loaderId)
    const isSameSite =
      parseWebAddress(response.url)?.origin === parseWebAddress(loading.present?.url ?? '')?.origin
    if (type !== 'Document' && !(isOfPresent && isSameSite)) return
    responses.set(loaderId, connectionOf(response))
    // Before the document asks for more: Chromium would tell of each request, which takes time.
    stopWatching()
  })
  loading.ended(() => {
    for (const loaderId of responses.keys()) {
      if (loaderId === loading.present?.id) break
      responses.delete(loaderId)
    }
    if (!loading.state.loading) stopWatching()
  })
  return () => {
    const { present } = loading
    if (!present || present.failure) return null
    const { id, url } = present
    return responses.get(id) ?? (/^http:/i.test(url) ? { url, isSecure: false, certificate: null } : null)
  }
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
