/*
 * Turns the paths an agent names into files that a page can open. Local files are handed out where
 * they are, and only those reached through a link of another name are copied. Files of another
 * machine are all downloaded over one connection, which is closed afterwards. Either way
 * `resolveAll` checks the whole list before `fillBatch` creates a folder, and a failure removes
 * that folder. After success the caller has to call `release`, which also gives back the room that
 * downloads take in the shared `stagedSizes`.
 */
import { randomUUID } from 'node:crypto'
import { constants } from 'node:fs'
import { chmod, copyFile, lstat, mkdir, realpath, rm, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import {
  DUPLICATE_UPLOADS,
  MOST_STAGED_BYTES,
  requireUploadPath,
  requireUploadSize,
  UPLOAD_MAX_FILES,
} from '../../domain/browser-automation/upload-rules'
import { errorMessage } from '../../domain/error-message'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import { reportFileTransfer } from '../files/transfers/report-file-transfer'
import { writeNewFile } from '../files/transfers/write-whole-file'
import type { FileTransferHandle } from '../machines/shared-connections'
import { STAGING_FOLDER } from './sweep-browser-uploads'

const SOURCE_CHANGED = 'Upload source changed during staging.'

export interface StagedFile {
  /** Where the page reads it. */
  path: string
  /** What the page calls it. */
  name: string
  size: number
}

export interface StagedUpload {
  files: StagedFile[]
  /**
   * Deletes the copies. When every file is read from its own place it does nothing, so originals
   * are never removed.
   */
  release(): Promise<void>
}

/** Makes files of the agent's machine readable for a page, which is always on this computer. */
export interface BrowserUploadStaging {
  stage(paths: readonly string[], signal: AbortSignal): Promise<StagedUpload>
}

interface StagingOptions {
  userData: string
  /**
   * Becomes a folder name, so `fillBatch` accepts only letters, digits, underscores and hyphens.
   */
  browserId: string
  /** Of the window that shows how far a file has got. */
  windowId: number
  /** Absent when the agent runs on this computer. */
  openTransfer?: () => Promise<FileTransferHandle>
}

/** The sizes of what came from other machines and is still there. */
const stagedSizes = new Set<{ bytes: number }>()

/** A file as the agent has named it, and what it was found to be. */
interface Source extends StagedFile {
  requested: string
}

export function createBrowserUploadStaging(options: StagingOptions): BrowserUploadStaging {
  const { userData, openTransfer } = options
  return {
    async stage(paths, signal) {
      signal.throwIfAborted()
      if (paths.length < 1 || paths.length > UPLOAD_MAX_FILES) {
        throw new Error(`Upload requires 1–${UPLOAD_MAX_FILES} files.`)
      }
      // The data folder is on this computer, so it is no measure for paths of another machine.
      const requested = paths.map(path => requireUploadPath(path, openTransfer ? undefined : userData))
      requireDifferent(requested)
      // The connection is opened last, so a list refused above costs none. From here on
      // `stageRemote` has to close it.
      return openTransfer
        ? stageRemote(requested, options, await openTransfer(), signal)
        : stageLocal(requested, options, signal)
    },
  }
}

async function stageLocal(
  requested: readonly string[],
  options: StagingOptions,
  signal: AbortSignal,
): Promise<StagedUpload> {
  // Resolved paths are compared with this folder, so it must be resolved as well. Otherwise a data
  // folder reached through a link would not be recognised.
  const ownFolder = await realpath(options.userData)
  const sources = await resolveAll(requested, signal, async path => {
    // The name was checked before, but a link may lead into a protected folder, so its target is
    // checked too.
    const resolved = requireUploadPath(await realpath(path), ownFolder)
    const found = await stat(resolved)
    return { path: resolved, size: found.size, isFile: found.isFile() }
  })
  // A page calls a file by the name of its path, and a link may have had another.
  const isRenamed = ({ path, name }: Source) => basename(path) !== name
  // With `renamed.txt` linking to `file.txt` the names differ and a batch is needed. Without such
  // a link nothing is written.
  if (!sources.some(isRenamed)) return { files: sources, release: async () => {} }
  return fillBatch(options, sources, async (source, path) => {
    signal.throwIfAborted()
    if (!isRenamed(source)) return source.path
    // Fails if the target exists, and shares the data blocks where the file system can instead of
    // copying them.
    await copyFile(source.path, path, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE)
    await chmod(path, 0o600)
    return path
  })
}

async function stageRemote(
  requested: readonly string[],
  options: StagingOptions,
  { client, close }: FileTransferHandle,
  signal: AbortSignal,
): Promise<StagedUpload> {
  // Closing the connection ends a request that is still waiting. A signal aborted before this line
  // fires no event, but `resolveAll` checks it before its first file.
  signal.addEventListener('abort', close, { once: true })
  try {
    const sources = await resolveAll(requested, signal, path => inspectRemote(client, path))
    // Room is taken before the first byte arrives, so uploads running at the same time count each
    // other.
    const leave = takeRoom(sources)
    try {
      const { files, release } = await fillBatch(options, sources, async (source, path) => {
        await download(client, source, path, options.windowId, signal)
        return path
      })
      // The room is given back only after the deletion has finished, and also when it fails.
      return { files, release: () => release().finally(leave) }
    } catch (error) {
      leave()
      throw error
    }
  } catch (error) {
    // What the closed connection says is no reason.
    signal.throwIfAborted()
    throw error
  } finally {
    signal.removeEventListener('abort', close)
    close()
  }
}

/** An agent could go on uploading until the disk is full. */
function takeRoom(sources: readonly Source[]): () => void {
  const size = { bytes: sources.reduce((sum, source) => sum + source.size, 0) }
  const takenBytes = [...stagedSizes].reduce((sum, { bytes }) => sum + bytes, 0)
  // Declared sizes count, not received bytes, and the upload is refused as a whole. Reaching the
  // limit exactly is still allowed.
  if (takenBytes + size.bytes > MOST_STAGED_BYTES) {
    throw new Error('Pages hold too many uploaded files. Close those that have got some.')
  }
  // The set holds objects because equal numbers would merge: two uploads of 3 bytes would count as
  // 3 instead of 6. No `await` lies between sum and entry, so no other upload can slip in.
  stagedSizes.add(size)
  return () => void stagedSizes.delete(size)
}

interface Found {
  path: string
  size: number
  isFile: boolean
}

/** Everything is checked before anything is written. */
async function resolveAll(
  requested: readonly string[],
  signal: AbortSignal,
  find: (path: string) => Promise<Found>,
): Promise<Source[]> {
  const sources: Source[] = []
  for (const path of requested) {
    signal.throwIfAborted()
    const found = await find(path)
    if (!found.isFile) throw new Error(`Upload requires a regular file: ${path}`)
    // The name comes from the path as requested, the rest from the file the link leads to.
    sources.push({
      requested: path,
      path: found.path,
      name: basename(path),
      size: requireUploadSize(found.size),
    })
    // Repeated on resolved paths, since a file and a link to it passed the first comparison.
    requireDifferent(sources.map(source => source.path))
  }
  return sources
}

/** The machine itself follows the links, and says where they lead. */
async function inspectRemote(client: ServiceClient, path: string): Promise<Found> {
  const { resolvedPath } = await client.statPath(path)
  if (!resolvedPath) throw new Error('Cannot resolve remote upload symlink.')
  const resolved = requireUploadPath(resolvedPath)
  // The target is asked about separately, and only once its path has passed the check. Being no
  // link itself shows that the path was followed to its end.
  const { isDirectory, isSymlink, size } = await client.statPath(resolved)
  return { path: resolved, size: Number(size), isFile: !isDirectory && !isSymlink }
}

async function download(
  client: ServiceClient,
  { path, name, size }: Source,
  target: string,
  windowId: number,
  signal: AbortSignal,
): Promise<void> {
  const { report } = reportFileTransfer(windowId, { direction: 'download', fileName: name, totalBytes: size })
  report()
  let transferredBytes = 0
  try {
    await writeNewFile(target, write =>
      client.downloadFile(path, async chunk => {
        signal.throwIfAborted()
        transferredBytes += chunk.length
        // Checked before writing, so the copy never outgrows the size that was counted in
        // `takeRoom`.
        if (transferredBytes > size) throw new Error(SOURCE_CHANGED)
        await write(chunk)
        report({ transferredBytes })
      }),
    )
    // Catches the opposite case: if 3 bytes were announced and 2 came, no chunk was too much, yet
    // the file is incomplete.
    if (transferredBytes !== size) throw new Error(SOURCE_CHANGED)
    report({ state: 'completed' })
  } catch (error) {
    // After an abort the error is usually that of the closed connection, so the signal's reason is
    // reported and thrown in its place.
    const reason = signal.aborted ? signal.reason : error
    report({ state: 'failed', message: errorMessage(reason) })
    throw reason
  }
}

/** Gives every file a folder of its own, for two may have one name. `put` answers where the file is. */
async function fillBatch(
  { userData, browserId }: StagingOptions,
  sources: readonly Source[],
  put: (source: Source, path: string) => Promise<string>,
): Promise<StagedUpload> {
  if (!/^[\w-]+$/.test(browserId)) throw new Error('Invalid browser staging identifier.')
  const root = join(userData, STAGING_FOLDER)
  // The outer folder comes first, so that the inner one is not created through a link.
  for (const folder of [root, join(root, browserId)]) await makePrivateFolder(folder)
  const batch = join(root, browserId, `upload-${randomUUID()}`)
  await mkdir(batch, { mode: 0o700 })
  const release = () => rm(batch, { recursive: true, force: true })
  try {
    const files: StagedFile[] = []
    for (const [index, source] of sources.entries()) {
      // `a/file.txt` and `b/file.txt` become `0/file.txt` and `1/file.txt`, and both keep their
      // name for the page.
      const folder = join(batch, String(index))
      await mkdir(folder, { mode: 0o700 })
      const { name, size } = source
      files.push({ path: await put(source, join(folder, name)), name, size })
    }
    return { files, release }
  } catch (error) {
    // The caller gets no `release` when this throws, so files already put here are removed now.
    await release()
    throw error
  }
}

async function makePrivateFolder(path: string): Promise<void> {
  await mkdir(path, { recursive: true, mode: 0o700 })
  // `mkdir` is content with a link to a directory. `lstat` looks at the link itself and so tells
  // them apart.
  if (!(await lstat(path)).isDirectory()) {
    throw new Error('Upload staging path must be a directory, not a symlink.')
  }
  // An existing folder keeps its old mode through `mkdir`, so the mode is set again.
  await chmod(path, 0o700)
}

function requireDifferent(paths: readonly string[]): void {
  // A set drops repeats: three paths of which two are equal leave 2, which is less than 3.
  if (new Set(paths).size < paths.length) throw new Error(DUPLICATE_UPLOADS)
}
