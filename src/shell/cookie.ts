import type { Protocol } from 'devtools-protocol'

export interface Cookie {
  name: string
  value: string
  /** With a dot in front for a cookie that subdomains get, too. */
  domain: string
  path: string
  /** Seconds since 1970; absent for a cookie of the session. */
  expires?: number
  httpOnly: boolean
  secure: boolean
  sameSite?: 'Strict' | 'Lax' | 'None'
  /** Of a cookie that counts only below one top-level site. */
  partitionKey?: Protocol.Network.CookiePartitionKey
}
