import type { IncomingMessage } from 'node:http'
import { htmlPreviewToken } from '../../domain/previews/html-preview'
import { parseWebAddress, type WebAddress } from '../../domain/web-address'

export type Call = Pick<IncomingMessage, 'method' | 'headers'>

/**
 * The site that calls a program of its user's computer behind their back; nothing when it is one of that computer, or
 * only leads its user there. Where Chromium itself connects, it refuses such calls, but it does not know where a proxy
 * leads. It is empty for what hides where it is, which may be a page of that computer as well.
 */
export function foreignCaller({ headers }: Call, isHome: (page: WebAddress) => boolean): string | undefined {
  const { host = '', origin, referer } = headers
  const { 'sec-fetch-site': relation, 'sec-fetch-dest': use, 'sec-fetch-mode': mode } = headers
  const caller = parseWebAddress((origin !== 'null' && origin) || referer || '')
  if (caller && isHome(caller)) return undefined
  // The name of a preview leads to every port here, and to Chromium these are of one site.
  const isOfPreview = relation === 'same-site' && htmlPreviewToken(host.replace(/^.*\.(?=.*\.)/, ''))
  // A service worker passes on by whom its own page is opened, which no script can ask for.
  const isLedThere = use === 'document' || (use === 'empty' && mode === 'navigate')
  if (isLedThere || (relation && relation !== 'cross-site' && !isOfPreview)) return undefined
  return caller?.origin ?? ''
}

/**
 * Whether somebody may only be led there, also by a form, if not in a frame. Of a name that only a look-up leads here,
 * Chromium tells less, and of some written addresses, too.
 */
export function mayLeadThere({ method, headers }: Call): boolean {
  return (
    /^(GET|POST)$/.test(method!) &&
    !headers['sec-fetch-site'] &&
    headers['upgrade-insecure-requests'] !== undefined
  )
}
