import { parseWebAddress } from '../web-address'

/** Who serves the usual bot checks. They are for the user alone. */
const CHALLENGE_HOSTS = [
  'challenges.cloudflare.com',
  'hcaptcha.com',
  'recaptcha.net',
  'arkoselabs.com',
  'funcaptcha.com',
  'geetest.com',
]

/** These serve one under a path of its own, beside much else. */
const RECAPTCHA_HOSTS = ['google.com', 'gstatic.com']

export function isBrowserChallengeFrame(url: string): boolean {
  const address = parseWebAddress(url)
  if (!address) return false
  const isServedBy = (host: string) => address.hostname === host || address.hostname.endsWith(`.${host}`)
  return (
    CHALLENGE_HOSTS.some(isServedBy) ||
    (address.pathname.startsWith('/recaptcha') && RECAPTCHA_HOSTS.some(isServedBy))
  )
}

/** What agents read of where a frame comes from. */
export function browserFrameHost(url: string): string {
  const address = parseWebAddress(url)
  if (!address) return 'frame'
  if (address.host) return address.host
  return address.protocol === 'about:' ? 'inline frame' : address.protocol.replace(':', '')
}
