/*
 * Lets through only http and https addresses, as their href.
 */
import { parseWebAddress } from '../../domain/web-address'

export function requireExternalAddress(value: unknown): string {
  if (typeof value !== 'string') throw new Error('Invalid external URL.')
  const address = parseWebAddress(value)
  // An address that did not parse is refused here too.
  if (address?.protocol !== 'https:' && address?.protocol !== 'http:') {
    throw new Error('External URL is not allowed.')
  }
  return address.href
}
