import {
  accessSync,
  chmodSync,
  closeSync,
  constants,
  copyFileSync,
  ftruncateSync,
  lstatSync,
  lutimesSync,
  mkdirSync,
  openSync,
  readdirSync,
  readlinkSync,
  readSync,
  rmdirSync,
  type Stats,
  symlinkSync,
  unlinkSync,
  writeSync,
} from 'node:fs'
import { realpath } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { isRefusal } from '../../../domain/files/is-refusal'
import { containsFilePath } from '../../../domain/files/paths'
import { listMounts } from '../../machine/disks'
import { type Failure, fileFailure, invalidArgument, timedOut } from '../../requests/failure'
import { notRegularFile } from '../regular-file'

/**
 * Walks whole trees without a pause, so only in a thread. Links are never followed. Paths are bytes, since not every
 * name on a disk is valid text.
 */

const PIECE_BYTES = 128 * 1024

/** An entry as it was before it was copied. */
export interface Original {
  path: Buffer
  found: Stats
}

/**
 * With modes and times. Gives the originals, each folder behind what it holds. Sockets, pipes and devices have no content
 * to copy, so a folder's copy may lack them.
 */
export function copyTree(
  source: string,
  destination: string,
  giveUpAt: number,
  mayLack: (found: Stats) => boolean = () => true,
): Original[] {
  const top = Buffer.from(source)
  const originals: Original[] = []
  const copy = (path: Buffer, to: Buffer) =>
    naming(path, () => {
      if (Date.now() > giveUpAt) throw timedOut()
      const found = lstatSync(path)
      if (found.isDirectory()) {
        mkdirSync(to, 0o700)
        for (const name of namesIn(path)) copy(child(path, name), child(to, name))
        isGranted(() => chmodSync(to, found.mode))
      } else if (found.isSymbolicLink()) copyLink(path, to)
      else if (found.isFile()) copyFile(path, to, found)
      else if (path !== top && mayLack(found)) return void originals.push({ path, found })
      else throw notRegularFile(path.toString())
      // On a drive that is mounted over SSH, what a link leads to would get its times, and may not be there yet.
      if (!found.isSymbolicLink()) {
        isGranted(() => lutimesSync(to, found.atimeMs / 1000, found.mtimeMs / 1000))
      }
      originals.push({ path, found })
    })
  copy(top, Buffer.from(destination))
  return originals
}

function copyLink(path: Buffer, to: Buffer): void {
  const isCopied = isGranted(() => symlinkSync(readlinkSync(path, 'buffer'), to))
  if (!isCopied) throw invalidArgument(`The disk takes no symbolic links: ${path}`)
}

function copyFile(path: Buffer, to: Buffer, { mode, size, blocks }: Stats): void {
  // Linux would fill them, unless the disk lets both files share their content.
  const hasHoles = process.platform === 'linux' && size - blocks * 512 >= PIECE_BYTES
  const sharing = hasHoles ? constants.COPYFILE_FICLONE_FORCE : constants.COPYFILE_FICLONE
  try {
    copyFileSync(path, to, constants.COPYFILE_EXCL | sharing)
  } catch (error) {
    // Node.js copies nothing to a disk that refuses modes.
    if (!hasHoles && !isRefusal(error)) throw error
    copyContent(path, to, mode)
    isGranted(() => chmodSync(to, mode))
  }
}

/** Leaves holes where there are only zeros. */
function copyContent(path: Buffer, to: Buffer, mode: number): void {
  const source = openSync(path, 'r')
  try {
    const copy = openSync(to, 'wx', mode)
    try {
      const piece = Buffer.allocUnsafe(PIECE_BYTES)
      const zeros = Buffer.alloc(PIECE_BYTES)
      let size = 0
      for (let count = readSync(source, piece); count > 0; count = readSync(source, piece)) {
        let written = piece.compare(zeros, 0, count, 0, count) === 0 ? count : 0
        while (written < count) written += writeSync(copy, piece, written, count - written, size + written)
        size += count
      }
      ftruncateSync(copy, size)
    } finally {
      closeSync(copy)
    }
  } finally {
    closeSync(source)
  }
}

export async function removeTree(root: string): Promise<void> {
  await requireRemovable(root)
  remove(Buffer.from(root), () => {})
}

/** Finds what would stop a removal half-way, while the tree is still whole. */
export async function requireRemovable(root: string): Promise<void> {
  const place = join(await realpath(dirname(root)), basename(root))
  // A folder of the same disk can be mounted, too.
  const mount = (await listMounts()).find(({ mountPoint }) => containsFilePath(place, mountPoint))
  if (mount) throw holdsMount(mount.mountPoint)
  const look = (path: Buffer, disk?: number) =>
    naming(path, () => {
      const found = lstatSync(path, { throwIfNoEntry: false })
      if (!found?.isDirectory()) return
      if (found.dev !== (disk ?? found.dev)) throw holdsMount(path)
      const names = namesIn(path)
      if (names.length > 0) accessSync(path, constants.W_OK)
      for (const name of names) look(child(path, name), found.dev)
    })
  naming(Buffer.from(root), () => accessSync(dirname(root), constants.W_OK))
  look(Buffer.from(root))
}

function holdsMount(path: Buffer | string): Failure {
  return invalidArgument(`Another disk is mounted at ${path}`)
}

/** A copy that did not get its name. It may hold folders that are read-only like their originals. */
export function discardCopy(root: string): void {
  remove(Buffer.from(root), folder => isGranted(() => chmodSync(folder, 0o700)))
}

/** Leaves what was changed or added since it was copied, for the copy does not have it. */
export function removeOriginals(originals: readonly Original[]): void {
  for (const original of originals) {
    const { path, found } = original
    try {
      if (found.isDirectory()) rmdirSync(path)
      else if (isUnchanged(original)) unlinkSync(path)
    } catch {
      // The caller finds out that something is left.
    }
  }
}

export function isUnchanged({ path, found }: Original): boolean {
  const now = lstatSync(path, { throwIfNoEntry: false })
  return now?.ino === found.ino && now.size === found.size && now.mtimeMs === found.mtimeMs
}

function remove(path: Buffer, enter: (folder: Buffer) => void): void {
  naming(path, () => {
    const found = lstatSync(path, { throwIfNoEntry: false })
    if (!found) return
    if (!found.isDirectory()) return unlinkSync(path)
    enter(path)
    for (const name of namesIn(path)) remove(child(path, name), enter)
    rmdirSync(path)
  })
}

/** A failure names the entry deep in the tree that caused it. */
function naming(path: Buffer, work: () => void): void {
  try {
    work()
  } catch (error) {
    throw fileFailure(error, path.toString())
  }
}

function isGranted(change: () => void): boolean {
  try {
    change()
    return true
  } catch (error) {
    if (isRefusal(error)) return false
    throw error
  }
}

function namesIn(folder: Buffer): Buffer[] {
  return readdirSync(folder, 'buffer')
}

function child(folder: Buffer, name: Buffer): Buffer {
  return Buffer.concat([folder, Buffer.from('/'), name])
}
