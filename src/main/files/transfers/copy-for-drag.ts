import { lstat, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { DOWNLOAD_CANCELED } from '../../../domain/files/file-transfers'
import { parseJson } from '../../../domain/parse-json'
import type { CapturedConnection } from '../captured-connection'
import type { RunningBatches } from '../running-batches'
import type { OnRescued } from './cache-entry'
import { downloadInto } from './download-selection'
import { moveToDownloads } from './move-to-downloads'
import { tellRescue } from './tell-rescue'

const COPIES_LIFETIME_MS = 24 * 60 * 60 * 1000

/** Copies remote entries into a new folder below the root. Other programs may take their time to read or edit them. */
export async function copyForDrag(
  root: string,
  windowId: number,
  connection: CapturedConnection,
  paths: readonly string[],
  batches: RunningBatches,
): Promise<string[]> {
  await mkdir(root, { recursive: true, mode: 0o700 })
  await removeDraggedCopies(root, Date.now() - COPIES_LIFETIME_MS, tellRescue(windowId))
  const folder = await mkdtemp(join(root, 'drag-'))
  try {
    const { canceled, results } = await downloadInto(folder, windowId, connection, paths, batches)
    if (canceled) throw new Error(DOWNLOAD_CANCELED)
    const copies = results.flatMap(entry => {
      if (entry.error !== undefined) throw new Error(`${entry.path}: ${entry.error}`)
      return entry.localPath ?? []
    })
    // All that was selected is left out.
    if (copies.length === 0) throw new Error(DOWNLOAD_CANCELED)
    await writeFile(noteIn(folder), JSON.stringify(copies.map(copy => basename(copy))))
    return copies
  } catch (failure) {
    await rm(folder, { recursive: true, force: true })
    throw failure
  }
}

/** Those of drags before the given time. What cannot be removed is tried again the next time. */
export async function removeDraggedCopies(
  root: string,
  beforeMs: number,
  onRescued: OnRescued,
): Promise<void> {
  const names = await readdir(root).catch(() => [])
  await Promise.allSettled(
    names.map(async name => {
      const folder = join(root, name)
      if ((await lstat(folder)).mtimeMs >= beforeMs) return
      await rescueEdits(folder, onRescued)
      await rm(folder, { recursive: true, force: true })
    }),
  )
}

/** Names the copies, and is as old as they are. */
function noteIn(folder: string): string {
  return join(folder, `.${basename(folder)}`)
}

/** What is newer than the note, another program has saved. Its hidden locks and drafts are of no use. */
async function rescueEdits(folder: string, onRescued: OnRescued): Promise<void> {
  const copiedAtMs = (await lstat(noteIn(folder)).catch(() => undefined))?.mtimeMs
  if (copiedAtMs === undefined) return
  const copies = parseJson(await readFile(noteIn(folder), 'utf8')) as string[]
  for (const name of await readdir(folder)) {
    const isWanted = copies.includes(name) || !name.startsWith('.')
    const path = join(folder, name)
    if (isWanted && (await changedAtMs(path)) > copiedAtMs) onRescued(await moveToDownloads(path))
  }
}

/** Of a folder, when one of its files was changed last. */
async function changedAtMs(path: string): Promise<number> {
  const found = await lstat(path)
  if (!found.isDirectory()) return found.mtimeMs
  const times = (await readdir(path)).map(name => changedAtMs(join(path, name)))
  return (await Promise.all(times)).reduce((latest, time) => Math.max(latest, time), 0)
}
