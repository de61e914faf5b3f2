import { lstat, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'

/** Holds the copies of agents' files that pages may still read. */
export const STAGING_FOLDER = 'browser-uploads'
const STAGING_MAX_AGE_MS = 24 * 3_600_000

/** Removes what an earlier run has left behind. */
export async function sweepBrowserUploads(userData: string, now = Date.now()): Promise<void> {
  const root = join(userData, STAGING_FOLDER)
  for (const browser of await foldersIn(root)) {
    for (const batch of await foldersIn(browser)) {
      const { mtimeMs } = await lstat(batch)
      if (now - mtimeMs > STAGING_MAX_AGE_MS) await rm(batch, { recursive: true, force: true })
    }
  }
}

/** Links are not followed. */
async function foldersIn(path: string): Promise<string[]> {
  const isFolder = await lstat(path).then(
    found => found.isDirectory(),
    error => {
      if (error.code === 'ENOENT') return false
      throw error
    },
  )
  if (!isFolder) return []
  const entries = await readdir(path, { withFileTypes: true })
  return entries.filter(entry => entry.isDirectory()).map(({ name }) => join(path, name))
}
