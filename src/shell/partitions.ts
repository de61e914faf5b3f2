import type { BrowserPage } from './browser-pages'
import { notAvailable } from './not-available'
import type { On } from './subscription'

export interface Cookie {
  name: string
  value: string
  domain: string
  path: string
  /** Seconds since 1970; absent for a cookie of the session. */
  expires?: number
  httpOnly: boolean
  secure: boolean
  sameSite?: 'Strict' | 'Lax' | 'None'
}

/** What the sites of one partition store, load and save. */
export interface Partition {
  folder(): Promise<string>
  cookies(): Promise<Cookie[]>
  setCookie(cookie: Cookie): Promise<boolean>
  cookiesChanged: On
  cacheBytes(): Promise<number>
  clear(what: 'cache' | 'site-data'): Promise<void>
  closePages(): Promise<void>
  fetch(url: string, limitMs: number): Promise<Uint8Array>
  /** Sends the partition's connections through a SOCKS proxy, or directly with null. */
  route(socksPort: number | null): Promise<void>
}

export interface Download {
  page: BrowserPage
  name: string
  size: number
  path: string
  state: 'started' | 'running' | 'completed' | 'cancelled' | 'interrupted'
}

export function partition(_name: string): Partition {
  return notAvailable()
}

/** Removes the partitions of earlier runs whose names begin with the prefix. */
export function sweepPartitions(_namePrefix: string): Promise<void> {
  return notAvailable()
}

export const downloads: On<Download> = notAvailable
