import type { Stats } from 'node:fs'
import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { parseJson } from '../../../domain/parse-json'
import { fieldsOf } from '../../../domain/plain-record'
import { isMediaFileActive } from '../../previews/media-files'
import { moveToDownloads } from './move-to-downloads'
import { type WriteChunk, writeWholeFile } from './write-whole-file'

const SIDECAR_NAME = '.quilfen-cache.json'

/** Which version of a remote file a copy is. */
export interface OpenedFileCacheMetadata {
  logicalPath: string
  size: string
  modifiedAtUnixMs: string
}

/** Hears where an edited copy has been moved. */
export type OnRescued = (path: string) => void

/** The folder of one remote file, with its copy and the sidecar that names the copy's version. */
export class CacheEntry {
  private readonly sidecar: string

  constructor(private readonly folder: string) {
    this.sidecar = join(folder, SIDECAR_NAME)
  }

  copyOf(remotePath: string): string {
    const name = basename(remotePath).replace(/[^\p{L}\p{N}._-]/gu, '_') || 'remote-file'
    // Some disks ignore letter case.
    return join(this.folder, name.toLowerCase() === SIDECAR_NAME ? `_${name}` : name)
  }

  async holds(version: OpenedFileCacheMetadata): Promise<boolean> {
    const copy = await look(this.copyOf(version.logicalPath))
    return copy?.isFile() === true && isDeepStrictEqual(await this.readSidecar(), version)
  }

  async store(
    version: OpenedFileCacheMetadata,
    download: (write: WriteChunk) => Promise<void>,
    onRescued: OnRescued,
  ): Promise<void> {
    await mkdir(this.folder, { recursive: true, mode: 0o700 })
    // The old copy can be edited for as long as the download takes.
    await writeWholeFile(this.copyOf(version.logicalPath), download, () => this.rescueEdits(onRescued))
    await writeWholeFile(this.sidecar, write => write(Buffer.from(JSON.stringify(version))))
  }

  /** 0 for an empty folder. */
  async changedAtMs(): Promise<number> {
    return Math.max(0, ...(await this.files()).map(({ found }) => found?.mtimeMs ?? 0))
  }

  /** Whether a page plays or reads one of its files. */
  async isStreamed(): Promise<boolean> {
    return (await this.files()).some(({ path }) => isMediaFileActive(path))
  }

  async remove(onRescued: OnRescued): Promise<void> {
    await this.rescueEdits(onRescued)
    await rm(this.folder, { recursive: true, force: true })
  }

  /** What is newer than the sidecar, another program has saved. Its hidden locks and drafts are of no use. */
  private async rescueEdits(onRescued: OnRescued): Promise<void> {
    const storedAtMs = (await look(this.sidecar))?.mtimeMs
    if (storedAtMs === undefined) return
    const copy = this.copyOf(String((await this.readSidecar()).logicalPath))
    for (const { path, found } of await this.files()) {
      const isWanted = path === copy || !basename(path).startsWith('.')
      if (isWanted && found?.isFile() && found.mtimeMs > storedAtMs) onRescued(await moveToDownloads(path))
    }
  }

  private async files(): Promise<{ path: string; found?: Stats }[]> {
    const paths = (await readdir(this.folder)).map(name => join(this.folder, name))
    return Promise.all(paths.map(async path => ({ path, found: await look(path) })))
  }

  private async readSidecar(): Promise<Record<string, unknown>> {
    const stored = parseJson(await readFile(this.sidecar, 'utf8').catch(() => ''))
    return fieldsOf(stored)
  }
}

function look(path: string): Promise<Stats | undefined> {
  return stat(path).catch(() => undefined)
}
