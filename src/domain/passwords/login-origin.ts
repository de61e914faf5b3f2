import { carriesLogin, parseWebAddress } from '../web-address'

/** Nobody between the user and such a host can read what is sent to it. */
const OWN_HOSTS = ['localhost', '127.0.0.1', '[::1]']

/** The one site to which a login belongs. */
export function loginOrigin(value: string): string {
  const address = parseWebAddress(value)
  if (!address) throw new Error('Invalid URL')
  if (!/^https?:$/.test(address.protocol) || carriesLogin(address)) {
    throw new Error('Login URL must be an HTTP(S) address without credentials.')
  }
  return address.origin
}

/** The origin of a page that may be given logins; undefined for every other page. */
export function secureOrigin(url: string): string | undefined {
  const address = parseWebAddress(url)
  if (!address || carriesLogin(address)) return undefined
  const { protocol, hostname, origin } = address
  const isSecure = protocol === 'https:' || (protocol === 'http:' && OWN_HOSTS.includes(hostname))
  return isSecure ? origin : undefined
}
