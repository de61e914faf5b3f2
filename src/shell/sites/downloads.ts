import { link, mkdir, rename, rm, rmdir, statfs, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { DISK_FAILURES } from '../../domain/error-message'
import { keepBothFileName } from '../../domain/files/file-names'
import type { BrowserPage } from '../browser-page'
import type { Session } from '../chromium/protocol'
import { downloadsFolder } from '../computer'
import { createEvent } from '../subscription'
import type { SitePage } from './site-page'

/** A file that a site gives the user. */
export interface Download {
  id: string
  /** Absent for what the application's own page gives the user. */
  page?: BrowserPage
  name: string
  /** 0 while it is not known. */
  size: number
  received: number
  /** Where the file is when it is whole. */
  path: string
  state: 'started' | 'running' | 'completed' | 'interrupted'
  /** Why it was interrupted, as far as that is known. */
  reason?: string
}

export const downloadMoved = createEvent<Download>()

const served = new WeakSet<Session>()

/** Nobody should see a file before it is whole, so each grows up in a hidden folder beside its place. */
const UNFINISHED = '.quillfen-downloads'
/** Disks take 255, and a further copy has a longer name. */
const MOST_NAME_BYTES = 200

/** Sends what sites give the user to save into the folder for downloads. */
export function serveDownloads(browser: Session, pageOf: (frameId: string) => SitePage | undefined): void {
  if (served.has(browser)) return
  served.add(browser)
  const folder = downloadsFolder()
  const unfinished = join(folder, UNFINISHED)
  const running = new Map<string, Download>()

  browser.on('Browser.downloadWillBegin', ({ guid, frameId, suggestedFilename }) => {
    const page = pageOf(frameId)
    const name = safeName(suggestedFilename)
    const download: Download = { id: guid, page, name, size: 0, received: 0, path: '', state: 'started' }
    running.set(guid, download)
    downloadMoved.emit(download)
    page?.hasOnlyDownloaded()
  })
  browser.on('Browser.downloadProgress', async ({ guid, state, receivedBytes, totalBytes }) => {
    const download = running.get(guid)
    if (!download) return
    const moved = { ...download, received: receivedBytes, size: totalBytes }
    if (state === 'inProgress') return downloadMoved.emit({ ...moved, state: 'running' })
    running.delete(guid)
    const file = join(unfinished, guid)
    if (state === 'canceled') {
      const reason = await reasonOfEnd(unfinished, totalBytes - receivedBytes)
      downloadMoved.emit({ ...moved, state: 'interrupted', reason })
      await rm(file, { force: true })
    } else {
      try {
        const path = await publish(file, folder, download.name)
        downloadMoved.emit({ ...moved, name: basename(path), path, state: 'completed' })
      } catch {
        // The site may not give it again.
        const reason = `The file has arrived, but could not be renamed: ${file}`
        downloadMoved.emit({ ...moved, state: 'interrupted', reason })
      }
    }
    if (running.size === 0) await rmdir(unfinished).catch(() => {})
  })
  browser.send('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath: unfinished,
    eventsEnabled: true,
  })
}

/** Chromium itself tells none. */
async function reasonOfEnd(folder: string, missingBytes: number): Promise<string | undefined> {
  const disk = await statfs(folder).catch(() => undefined)
  return disk && disk.bavail * disk.bsize < missingBytes ? DISK_FAILURES.ENOSPC : undefined
}

/** Gives the file its name, or the next free one. Nothing that exists is ever replaced. */
async function publish(file: string, folder: string, name: string): Promise<string> {
  await mkdir(folder, { recursive: true })
  const taken = new Set<string>()
  for (let wanted = name; ; ) {
    const path = join(folder, wanted)
    try {
      await link(file, path).catch(async error => {
        if (error.code === 'EEXIST') throw error
        // Not every file system has links.
        await writeFile(path, '', { flag: 'wx' })
        await rename(file, path).catch(async failure => {
          await rm(path)
          throw failure
        })
      })
      await rm(file, { force: true })
      return path
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
      taken.add(wanted)
      wanted = keepBothFileName(name, false, taken)
    }
  }
}

/** The site proposes it. Its end says what kind of file it is. */
function safeName(proposed: string): string {
  const letters = [...proposed.replace(/[/\\\0-\x1f\x7f]/g, '_')].slice(-MOST_NAME_BYTES)
  while (Buffer.byteLength(letters.join('')) > MOST_NAME_BYTES) letters.shift()
  return letters.join('').replace(/^\.+/, '').trim() || 'download'
}
