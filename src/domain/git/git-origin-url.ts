import { parseWebAddress } from '../web-address'

const SCHEME_OR_DRIVE = /^(?:[a-z][a-z0-9+.-]*:\/\/|[a-z]:[/\\])/i
/** "user@host:path", as `scp` writes it. */
const HOST_AND_PATH = /^(?:[^@/:\s]+@)?(\[[^\]]+\]|[^/:\s]+):(.+)$/

/** The page of a repository, without the name and password that its origin may hold. */
export function gitOriginWebURL(origin: string): string | null {
  const text = origin.trim()
  return pageOfAddress(text) ?? (SCHEME_OR_DRIVE.test(text) ? null : pageOfHostAndPath(text))
}

function pageOfAddress(text: string): string | null {
  const address = parseWebAddress(text)
  if (!address) return null
  const { protocol, host, hostname, pathname } = address
  if (protocol === 'http:' || protocol === 'https:') return page(protocol, host, pathname)
  return protocol === 'git:' || protocol === 'ssh:' ? page('https:', hostname, pathname) : null
}

function pageOfHostAndPath(text: string): string | null {
  const [, host = '', path = ''] = HOST_AND_PATH.exec(text) ?? []
  return page('https:', host, path)
}

function page(protocol: string, host: string, path: string): string | null {
  const repository = path.replace(/^\/+|\/+$/g, '').replace(/\.git$/i, '')
  const address = host && repository && parseWebAddress(`${protocol}//${host}/${repository}`)
  return address ? (address.origin + address.pathname).replace(/\/$/, '') : null
}
