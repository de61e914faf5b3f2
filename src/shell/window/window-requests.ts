import type { Session } from '../chromium/protocol'
import { isMediaHost } from '../media-host'
import { proxyLogin } from '../network/proxy'

/** The partition of the window pages, as our proxy knows it. */
const WINDOW_PARTITION = 'window'

/** Media would lose time at every leap. By then Chromium knows the login. */
const HELD_TYPES = ['Document', 'Stylesheet', 'Script', 'Image', 'Font', 'XHR', 'Fetch'] as const

/**
 * Frames in a window's page show what the application gives them, and their way to the web is refused. What the page
 * itself asks the web for goes through the proxy, with a login of its own.
 */
export function guardWindowRequests(session: Session): void {
  session.on('Fetch.requestPaused', ({ requestId, resourceType, request }) => {
    const isToWeb = resourceType === 'Document' && !isMediaHost(new URL(request.url).host)
    // Every other reason would put an error page in place of the frame's document.
    if (isToWeb) session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    else session.send('Fetch.continueRequest', { requestId })
  })
  session.on('Fetch.authRequired', ({ requestId, authChallenge }) => {
    const authChallengeResponse =
      authChallenge.source === 'Proxy'
        ? { response: 'ProvideCredentials' as const, ...proxyLogin(WINDOW_PARTITION) }
        : { response: 'CancelAuth' as const }
    session.send('Fetch.continueWithAuth', { requestId, authChallengeResponse })
  })
  session.send('Fetch.enable', {
    handleAuthRequests: true,
    patterns: HELD_TYPES.map(resourceType => ({ urlPattern: 'http*', resourceType })),
  })
}
