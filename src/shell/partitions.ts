import { setTimeout as sleep } from 'node:timers/promises'
import type { Cookie } from './cookie'
import { type PartitionDetour, routePartition } from './network/proxy'
import { type Download, downloadMoved } from './sites/downloads'
import { loadResource } from './sites/load-resource'
import { closeSites, openSite, openSites } from './sites/open-sites'
import {
  isPartitionKnown,
  partitionCacheBytes,
  partitionFolder,
  rememberPartition,
} from './sites/partition-folders'
import { addCookies, readCookies, watchCookies } from './sites/site-cookies'
import type { SitePage } from './sites/site-page'
import type { On } from './subscription'
import { openWindows } from './window/application-window'

/** Chromium writes Local Storage when the last page of a site has ended, and does not tell when it has. */
const STORAGE_WRITTEN_MS = 300

/** What the sites of one partition store, load and save. */
export interface Partition {
  /** Pages show only what was there before the partition's first page. */
  folder(): Promise<string>
  /** Some page of the partition is open. */
  readonly inUse: boolean
  cookies(): Promise<Cookie[]>
  /** Leaves out those that are there already, and those that Chromium refuses. */
  addCookies(cookies: readonly Cookie[]): Promise<void>
  /** Also tells of the cookies that the first page finds. */
  cookiesChanged: On
  cacheBytes(): Promise<number>
  clear(what: 'cache' | 'site-data'): Promise<void>
  /** Settles when everything that the pages have stored is on the disk. */
  closePages(): Promise<void>
  fetch(url: string, limitMs: number): Promise<Uint8Array>
  /** Sends the partition's connections on a detour, or directly with null. */
  route(detour: PartitionDetour | null): Promise<void>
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
    folder() {
      rememberPartition(name)
      return partitionFolder(name)
    },
    get inUse() {
      return pages().length > 0
    },
    cookies: async () => (isPartitionKnown(name) ? withPage(readCookies) : []),
    async addCookies(cookies) {
      if (cookies.length > 0) await withPage(page => addCookies(page, cookies))
    },
    cookiesChanged: listener => watchCookies(() => pages()[0], listener),
    cacheBytes: () => partitionCacheBytes(name),
    async clear(what) {
      if (isPartitionKnown(name)) await withPage(page => page.clear(what))
    },
    async closePages() {
      const closing = pages()
      if (closing.length === 0) return
      await closeSites(closing)
      await sleep(STORAGE_WRITTEN_MS)
    },
    fetch: (url, limitMs) =>
      withPage(({ target }) => loadResource(target.session, target.info.targetId, url, limitMs)),
    route: detour => routePartition(name, detour),
  }
}

export const downloads: On<Download> = downloadMoved.on
