import { lstat, mkdir, mkdtemp, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { DOWNLOAD_CANCELED } from '../../../domain/files/file-transfers'
import type { CapturedConnection } from '../captured-connection'
import type { RunningBatches } from '../running-batches'
import { downloadInto } from './download-selection'

const COPIES_LIFETIME_MS = 24 * 60 * 60 * 1000

/** Copies remote entries into a new folder below the root. Other programs may take their time to read them there. */
export async function copyForDrag(
  root: string,
  windowId: number,
  connection: CapturedConnection,
  paths: readonly string[],
  batches: RunningBatches,
): Promise<string[]> {
  await mkdir(root, { recursive: true, mode: 0o700 })
  await removeOldCopies(root)
  const folder = await mkdtemp(join(root, 'drag-'))
  try {
    const { canceled, results } = await downloadInto(folder, 'followed', windowId, connection, paths, batches)
    if (canceled) throw new Error(DOWNLOAD_CANCELED)
    return results.map(entry => {
      if (entry.error !== undefined) throw new Error(`${entry.path}: ${entry.error}`)
      return entry.localPath
    })
  } catch (failure) {
    await rm(folder, { recursive: true, force: true })
    throw failure
  }
}

async function removeOldCopies(root: string): Promise<void> {
  for (const name of await readdir(root)) {
    const folder = join(root, name)
    const { mtimeMs } = await lstat(folder)
    if (Date.now() - mtimeMs > COPIES_LIFETIME_MS) await rm(folder, { recursive: true, force: true })
  }
}
