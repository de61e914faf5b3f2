/** The parts of an address, as every engine's own `URL` gives them. */
export interface WebAddress {
  readonly href: string
  readonly protocol: string
  readonly host: string
  readonly hostname: string
  readonly port: string
  readonly pathname: string
  readonly search: string
  readonly searchParams: { get(name: string): string | null }
  readonly hash: string
  readonly origin: string
  readonly username: string
  readonly password: string
}

// Pages and Node.js share this class, but the types of neither are known here.
declare const URL: { new (text: string): WebAddress; canParse(text: string): boolean }

/**
 * An address as it is shown and remembered. What stands before its host is a secret, or makes it look like that of
 * another site.
 */
export function withoutLogin(url: string): string {
  const address = parseWebAddress(url)
  if (!address || !carriesLogin(address)) return url
  const { protocol, host, pathname, search, hash } = address
  return `${protocol}//${host}${pathname}${search}${hash}`
}

export function carriesLogin({ username, password }: Pick<WebAddress, 'username' | 'password'>): boolean {
  return username !== '' || password !== ''
}

export function parseWebAddress(text: string): WebAddress | undefined {
  return URL.canParse(text) ? new URL(text) : undefined
}
