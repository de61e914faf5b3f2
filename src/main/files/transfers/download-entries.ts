import {
  link,
  lstat,
  mkdir,
  mkdtemp,
  realpath,
  rename,
  rm,
  rmdir,
  symlink,
  unlink,
  writeFile,
} from 'node:fs/promises'
import { basename, dirname, join, relative } from 'node:path'
import { errorMessage } from '../../../domain/error-message'
import type { FileEntry, ResolvedFileEntry } from '../../../domain/files/file-records'
import {
  DOWNLOAD_CANCELED,
  type DownloadEntriesResult,
  type DownloadedEntry,
} from '../../../domain/files/file-transfers'
import { isRefusal } from '../../../domain/files/is-refusal'
import { childFilePath, cleanFilePath, containsFilePath } from '../../../domain/files/paths'
import { isNotRegularFileError } from '../../../domain/service/service-failures'
import { askDisk } from '../../../infrastructure/ask-disk'
import type { ServiceClient } from '../../../infrastructure/service-client/service-client'
import { withDraft } from './with-draft'
import { writeNewFile } from './write-whole-file'

export interface Download {
  client: ServiceClient
  sourceIsLocal: boolean
  /** Of this computer. */
  folder: string
  signal: AbortSignal
  onProgress: (path: string, receivedBytes: number, sizeBytes: number) => void
}

const MOST_ENTRIES = 100_000
const DEEPEST_LEVEL = 256

/** Each entry appears in the folder whole or not at all, and replaces nothing. One that fails stops no other. */
export async function downloadFileEntries(
  paths: readonly string[],
  download: Download,
): Promise<DownloadEntriesResult> {
  const results: DownloadedEntry[] = []
  for (const path of paths) {
    try {
      results.push(await downloadEntry(path, paths.length === 1, download))
    } catch (failure) {
      const isLeftOut = paths.length > 1 && isNotRegularFileError(failure)
      results.push(isLeftOut ? { path, leftOut: [path] } : { path, error: errorMessage(failure) })
    }
  }
  return { canceled: download.signal.aborted, results }
}

async function downloadEntry(path: string, isAlone: boolean, download: Download): Promise<DownloadedEntry> {
  const { client, sourceIsLocal, folder, signal } = download
  refuseWhenCanceled(signal)
  const found = await client.statPath(path)
  // Somebody who selects a single link wants what it leads to. Among others, it came along with its folder.
  if (!sourceIsLocal && !isAlone && found.isSymlink) {
    const { resolvedPath } = await client.statPath(dirname(path))
    if (!containsFilePath(resolvedPath, found.resolvedPath)) return { path, leftOut: [path] }
  }
  const entry = sourceIsLocal ? found : { ...found, isSymlink: false }
  if (
    sourceIsLocal &&
    isRealFolder(entry) &&
    containsFilePath(await realpath(path), await realpath(folder))
  ) {
    throw new Error('A folder cannot be exported inside itself.')
  }
  const name = basename(path)
  if (['', '.', '..'].includes(name)) throw new Error('Select a file or folder below the filesystem root.')
  const destination = join(folder, name)
  if (await isTaken(destination)) throw new Error(`Destination already exists: ${name}`)

  // Inside the folder, so that publishing stays on one disk.
  const staging = await mkdtemp(join(folder, '.quilfen-download-'))
  let leftOut: string[] = []
  await withDraft(staging, async () => {
    const staged = join(staging, 'entry')
    leftOut = await receiveTree(entry, staged, download)
    refuseWhenCanceled(signal)
    await publish(entry, staged, destination).catch(async failure => {
      const isRefused = await isNameRefused(destination, failure)
      throw isRefused ? new Error(`The disk does not take this name: ${name}`) : failure
    })
  })
  return { path, localPath: destination, leftOut }
}

/** Answers with what it has left out, by the paths there. */
async function receiveTree(top: ResolvedFileEntry, place: string, download: Download): Promise<string[]> {
  const { client, sourceIsLocal, signal } = download
  const topPath = cleanFilePath(top.resolvedPath)
  const leftOut: string[] = []
  let count = 0

  const receive = async (entry: FileEntry, target: string, depth: number): Promise<void> => {
    refuseWhenCanceled(signal)
    if (++count > MOST_ENTRIES || depth > DEEPEST_LEVEL) {
      throw new Error('Download contains too many nested entries.')
    }
    try {
      if (entry.isSymlink) {
        const isKept = sourceIsLocal || !leadsOut(entry.symlinkTarget, depth)
        await (isKept ? receiveLink(entry, target) : redirectLink(entry, target))
      } else if (entry.isDirectory) await mkdir(target)
      else await receiveFile(entry.path, target, download)
    } catch (failure) {
      const isLinkRefused = entry.isSymlink && isRefusal(failure)
      // As on FAT from 4 GiB on. The part that fits must not pass for the file.
      const isTooLarge = (failure as NodeJS.ErrnoException).code === 'EFBIG'
      if (depth > 0 && (isTooLarge || isNotRegularFileError(failure))) await rm(target)
      else if (!isLinkRefused && !(await isNameRefused(target, failure))) throw failure
      return void leftOut.push(entry.path)
    }
    if (!isRealFolder(entry)) return
    for (const child of (await client.listDirectory(entry.path)).entries) {
      if (!isChildOf(entry, child)) throw new Error('Invalid directory entry returned by the machine.')
      await receive(child, join(target, child.name), depth + 1)
    }
  }

  // A link that leads out of a remote entry would lead to a file of this computer, whichever the machine has chosen, and
  // the user would send that on with the others. What it leads to there, such as a key, the user has not chosen either.
  const redirectLink = async ({ path }: FileEntry, target: string): Promise<void> => {
    // "/" when it leads nowhere.
    const found = cleanFilePath((await client.statPath(path)).resolvedPath)
    if (!containsFilePath(topPath, found)) return void leftOut.push(path)
    await symlink(relative(dirname(target), join(place, found.slice(topPath.length))) || '.', target)
  }

  await receive(top, place, 0)
  return leftOut
}

/** Also when it goes up behind a name, which may be that of another link. */
function leadsOut(symlinkTarget: string, depth: number): boolean {
  const steps = symlinkTarget.split('/').filter(step => step !== '.')
  const ups = steps.filter(step => step === '..').length
  return symlinkTarget.startsWith('/') || ups >= depth || steps.lastIndexOf('..') >= ups
}

/** The machine's word decides where this computer writes, so it must not lead out of the folder. */
function isChildOf(folder: FileEntry, { name, path }: FileEntry): boolean {
  return !/^\.{0,2}$|[/\0]/.test(name) && path === childFilePath(folder.path, name)
}

async function receiveLink({ path, symlinkTarget }: FileEntry, target: string): Promise<void> {
  if (symlinkTarget === '') throw new Error(`Cannot read symbolic link: ${path}`)
  await symlink(symlinkTarget, target)
}

function receiveFile(path: string, target: string, { client, signal, onProgress }: Download): Promise<void> {
  return writeNewFile(target, write => {
    const writeUnlessCanceled = (chunk: Uint8Array) => {
      refuseWhenCanceled(signal)
      return write(chunk)
    }
    return client.downloadFile(path, writeUnlessCanceled, (received, size) =>
      onProgress(path, received, size),
    )
  })
}

/** Not every disk takes a ":" or tells "Makefile" from "makefile". */
async function isNameRefused(target: string, failure: unknown): Promise<boolean> {
  const { code = '', path, dest } = failure as NodeJS.ErrnoException & { dest?: string }
  if (path !== target && dest !== target) return false
  // exFAT says so even though the folder is there.
  if (code === 'ENOENT') return isTaken(dirname(target))
  return ['EINVAL', 'EILSEQ', 'ENAMETOOLONG', 'EEXIST'].includes(code)
}

/** A plain rename would replace what has taken the name meanwhile. Every way here fails instead. */
async function publish(entry: FileEntry, staged: string, destination: string): Promise<void> {
  if (entry.isSymlink) return receiveLink(entry, destination)
  if (entry.isDirectory) {
    await mkdir(destination)
    return renameOver(staged, destination, rmdir)
  }
  try {
    await link(staged, destination)
  } catch {
    // The disk has no hard links. When the name is taken instead, this fails, too.
    await writeFile(destination, '', { flag: 'wx' })
    await renameOver(staged, destination, unlink)
  }
}

async function renameOver(
  staged: string,
  placeholder: string,
  remove: (path: string) => Promise<void>,
): Promise<void> {
  try {
    await rename(staged, placeholder)
  } catch (failure) {
    await remove(placeholder)
    throw failure
  }
}

async function isTaken(path: string): Promise<boolean> {
  try {
    await askDisk(path, () => lstat(path))
    return true
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code === 'ENOENT') return false
    throw failure
  }
}

function isRealFolder({ isDirectory, isSymlink }: FileEntry): boolean {
  return isDirectory && !isSymlink
}

function refuseWhenCanceled(signal: AbortSignal): void {
  if (signal.aborted) throw new Error(DOWNLOAD_CANCELED)
}
