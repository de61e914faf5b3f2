import type { IncomingMessage } from 'node:http'
import { parseWebAddress, type WebAddress } from '../../domain/web-address'

/**
 * The site that calls a program of its user's computer behind their back; nothing when it is one of that computer, or
 * only leads its user there. Where Chromium itself connects, it refuses such calls, but it does not know where a proxy
 * leads. What is in a sandbox has the origin "null", and what else hides where it is has an empty one.
 */
export function foreignCaller(
  { method, headers }: Pick<IncomingMessage, 'method' | 'headers'>,
  isHome: (page: WebAddress) => boolean,
): string | undefined {
  const { origin, referer, 'sec-fetch-site': relation, 'sec-fetch-dest': use } = headers
  const caller = parseWebAddress((origin !== 'null' && origin) || referer || '')
  if (caller && isHome(caller)) return undefined
  if (use === 'document' || (relation && relation !== 'cross-site')) return undefined
  // Of a name that only a look-up leads here, Chromium tells less.
  const isKnown = relation || caller || origin
  if (method === 'GET' && (!isKnown || (!relation && headers['upgrade-insecure-requests']))) return undefined
  return caller?.origin ?? origin ?? ''
}
