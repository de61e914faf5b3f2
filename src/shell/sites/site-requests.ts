import type { Protocol } from 'devtools-protocol'
import { parseWebAddress } from '../../domain/web-address'
import type { Session } from '../chromium/protocol'
import { proxyLogin } from '../network/proxy'
import type { SiteLogin } from '../page/site-messages'

/** Asks the user for the login that a host wants; undefined when it is refused. */
export type AskForLogin = (host: string) => Promise<SiteLogin | undefined>

/** Answers logins of the proxy and of sites. Only documents are held up for it. */
export function answerLogins(session: Session, partition: string, askUser: AskForLogin): void {
  session.on('Fetch.requestPaused', ({ requestId }) => session.send('Fetch.continueRequest', { requestId }))
  session.on('Fetch.authRequired', async ({ requestId, authChallenge }) => {
    const login = await loginFor(authChallenge, partition, askUser)
    session.send('Fetch.continueWithAuth', {
      requestId,
      authChallengeResponse: login
        ? { response: 'ProvideCredentials', ...login }
        : { response: 'CancelAuth' },
    })
  })
  session.send('Fetch.enable', {
    handleAuthRequests: true,
    patterns: [{ urlPattern: '*', resourceType: 'Document' }],
  })
}

/** No site ever gets what the proxy gets, whatever it calls itself. */
async function loginFor(
  { source, origin }: Protocol.Fetch.AuthChallenge,
  partition: string,
  askUser: AskForLogin,
): Promise<SiteLogin | undefined> {
  return source === 'Proxy' ? proxyLogin(partition) : askUser(parseWebAddress(origin)?.host ?? origin)
}
