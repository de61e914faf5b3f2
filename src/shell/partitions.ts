import { routePartition } from './network/proxy'
import { notAvailable } from './not-available'
import { type Download, downloadMoved } from './sites/downloads'
import { loadResource } from './sites/load-resource'
import { openSite, openSites } from './sites/open-sites'
import { isPartitionKnown, partitionCacheBytes, removePartitions } from './sites/partition-folders'
import type { SitePage } from './sites/site-page'
import type { On } from './subscription'
import { openWindows } from './window/application-window'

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

export function partition(name: string): Partition {
  const pages = () => [...openSites].filter(page => page.partition === name)

  /** Only a page reaches what its partition stores, if need be one that nobody sees. */
  const withPage = async <Result>(work: (page: SitePage) => Promise<Result>): Promise<Result> => {
    const [open] = pages()
    if (open) return work(open)
    const [window] = openWindows
    if (!window) throw new Error('No window is open.')
    const page = await openSite(window, name)
    try {
      return await work(page)
    } finally {
      page.close()
    }
  }

  return {
    folder: notAvailable,
    async cookies() {
      if (!isPartitionKnown(name)) return []
      return withPage(async ({ target }) => {
        const { cookies } = await target.session.send('Network.getAllCookies')
        return cookies.map(({ expires, ...cookie }) => ({ ...cookie, ...(expires > 0 && { expires }) }))
      })
    },
    setCookie: notAvailable,
    cookiesChanged: notAvailable,
    cacheBytes: () => partitionCacheBytes(name),
    async clear(what) {
      if (isPartitionKnown(name)) await withPage(page => page.clear(what))
    },
    async closePages() {
      for (const page of pages()) page.close()
    },
    fetch: (url, limitMs) =>
      withPage(({ target }) => loadResource(target.session, target.info.targetId, url, limitMs)),
    route: socksPort => routePartition(name, socksPort),
  }
}

/** Removes the partitions of earlier runs whose names begin with the prefix. Comes before the start. */
export function sweepPartitions(namePrefix: string): Promise<void> {
  return removePartitions(namePrefix)
}

export const downloads: On<Download> = downloadMoved.on
