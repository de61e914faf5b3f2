import type { Protocol } from 'devtools-protocol'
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
  let present = ''
  let release: Off | undefined

  session.on('Page.frameStartedNavigating', ({ frameId, navigationType }) => {
    // The document's request waits for an answer of this session, and so until requests are watched.
    if (frameId === info.targetId && !/sameDocument/i.test(navigationType)) release ??= watchNetwork()
  })
  session.on('Network.responseReceived', ({ type, frameId, loaderId, response }) => {
    if (type === 'Document' && frameId === info.targetId) responses.set(loaderId, connectionOf(response))
  })
  session.on('Page.frameNavigated', ({ frame }) => {
    if (frame.parentId) return
    present = frame.unreachableUrl ? '' : frame.loaderId
    for (const loaderId of responses.keys()) if (loaderId !== present) responses.delete(loaderId)
    release?.()
    release = undefined
  })
  return () => responses.get(present) ?? null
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
