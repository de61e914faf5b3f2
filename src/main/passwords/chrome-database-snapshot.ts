import { type BigIntStats, constants } from 'node:fs'
import { chmod, copyFile, lstat, mkdtemp, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { temporaryFolder } from '../../infrastructure/temporary-folder'

export const MAX_DATABASE_BYTES = 256 * 1024 * 1024
const MOST_ATTEMPTS = 5
const PAUSE_MS = 100
/** SQLite rebuilds all other companions. */
const COMPANIONS = ['', '-wal', '-journal']

/**
 * Hands over a private copy of a database that Chrome may be writing to. The copy counts only when the files have not
 * changed meanwhile, and is gone when this settles.
 */
export async function withChromeDatabaseSnapshot<Result>(
  source: string,
  read: (copy: string) => Promise<Result>,
): Promise<Result> {
  const folder = await mkdtemp(join(temporaryFolder(), 'quillfen-chrome-snapshot-'))
  const copy = join(folder, 'Login Data')
  try {
    await chmod(folder, 0o700)
    for (let attempt = 1; attempt <= MOST_ATTEMPTS; attempt++) {
      const before = await revision(source)
      if (before[0] === undefined) throw new Error('Chrome login database no longer exists.')
      const isComplete = await copyDatabase(source, copy, before)
      if (isComplete && String(await revision(source)) === String(before)) return await read(copy)
      await sleep(PAUSE_MS)
    }
    throw new Error('Chrome is actively changing its passwords. Wait a moment and import again.')
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

/** Tells one state of the database's files from every other; undefined for a file that is not there. */
function revision(source: string): Promise<(string | undefined)[]> {
  return Promise.all(
    COMPANIONS.map(async companion => {
      const file = await inspect(source + companion)
      if (!file) return undefined
      if (!file.isFile()) throw new Error('Chrome database must be a regular file.')
      if (file.size > MAX_DATABASE_BYTES) throw new Error('Chrome database exceeds the 256 MB import limit.')
      return [file.dev, file.ino, file.size, file.mtimeNs, file.ctimeNs].join(':')
    }),
  )
}

/** False when a file has vanished meanwhile. */
async function copyDatabase(
  source: string,
  copy: string,
  stamps: readonly (string | undefined)[],
): Promise<boolean> {
  for (const [index, companion] of COMPANIONS.entries()) {
    await rm(copy + companion, { force: true })
    if (stamps[index] === undefined) continue
    try {
      await copyFile(source + companion, copy + companion, constants.COPYFILE_FICLONE)
    } catch (error) {
      if (isMissing(error)) return false
      throw error
    }
    await chmod(copy + companion, 0o600)
  }
  return true
}

/** What is known of a file itself, and not of what it may lead to. */
export async function inspect(path: string): Promise<BigIntStats | undefined> {
  try {
    return await lstat(path, { bigint: true })
  } catch (error) {
    if (isMissing(error)) return undefined
    throw error
  }
}

export function isMissing(error: unknown): boolean {
  return (error as NodeJS.ErrnoException).code === 'ENOENT'
}
