import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { dirname, join, resolve, sep } from 'node:path'

/** Where web applications keep their sign-ins. Whatever else they store, they make again. */
const FOLDERS = ['Local Storage', 'IndexedDB']
const LARGEST_BYTES = 96 * 1024 * 1024
const MOST_TRIES = 5

/** By their paths below the partition's folder. */
export type StorageFiles = ReadonlyMap<string, Buffer>

interface ListedFile {
  path: string
  size: number
  changedAt: number
}

interface StorageCopy {
  files: StorageFiles
  /** Some databases are missing, because all together were too large. */
  omitted: boolean
}

/** What is stored now, without a look into it. */
export async function listStorage(root: string): Promise<ListedFile[]> {
  const paths = (await Promise.all(FOLDERS.map(folder => listFiles(root, folder)))).flat()
  const files = paths.map(async path => {
    const found = await stat(join(root, path)).catch(() => undefined)
    return found ? [{ path, size: found.size, changedAt: found.mtimeMs }] : []
  })
  return (await Promise.all(files)).flat()
}

/** Chromium may be writing. A copy counts only when nothing has changed while it was made. */
export async function copyStorage(root: string): Promise<StorageCopy> {
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    const listed = await listStorage(root)
    const taken = withinLimit(listed)
    const files = new Map<string, Buffer>()
    try {
      for (const { path } of taken) files.set(path, await readFile(join(root, path)))
    } catch {
      // It has gone since.
      continue
    }
    if (JSON.stringify(await listStorage(root)) === JSON.stringify(listed)) {
      return { files, omitted: taken.length < listed.length }
    }
  }
  throw new Error('The sites do not stop writing.')
}

/** Paths that lead anywhere else are left out: another computer has written them. */
export async function placeStorage(root: string, files: StorageFiles): Promise<void> {
  for (const [path, content] of files) {
    const target = resolve(root, path)
    if (!FOLDERS.some(folder => target.startsWith(join(root, folder) + sep))) continue
    await mkdir(dirname(target), { recursive: true, mode: 0o700 })
    await writeFile(target, content, { mode: 0o600 })
  }
}

/** The lock file of a database means something only to the process that has it open. */
async function listFiles(root: string, folder: string): Promise<string[]> {
  const entries = await readdir(join(root, folder), { withFileTypes: true }).catch(() => [])
  const paths = entries.map(entry => {
    const path = join(folder, entry.name)
    if (entry.isDirectory()) return listFiles(root, path)
    return entry.isFile() && entry.name !== 'LOCK' ? [path] : []
  })
  return (await Promise.all(paths)).flat()
}

/** A database without one of its files is worth nothing. */
function withinLimit(files: readonly ListedFile[]): ListedFile[] {
  const databases = new Map<string, ListedFile[]>()
  for (const file of files) {
    const name = databaseOf(file.path)
    databases.set(name, [...(databases.get(name) ?? []), file])
  }
  let left = LARGEST_BYTES
  return [...databases.values()].flatMap(database => {
    const size = database.reduce((sum, file) => sum + file.size, 0)
    if (size > left) return []
    left -= size
    return database
  })
}

/** Local Storage is one. Those of IndexedDB keep their large values in a second folder. */
function databaseOf(path: string): string {
  const [folder = '', name = ''] = path.split(sep)
  return folder === 'IndexedDB' ? name.replace(/\.(leveldb|blob)$/, '') : folder
}
