import { mkdir, readdir, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, dirname, join, resolve } from 'node:path'
import type { FolderListing } from '../page/dialog-model'

/** What the user can choose in a folder, folders first. For a file it is the file's folder. */
export async function listFolder(path: string): Promise<FolderListing> {
  const full = resolve(path.replace(/^~(?=\/|$)/, homedir()))
  if (!(await isFolder(full))) return { ...(await listFolder(dirname(full))), chosen: basename(full) }
  const names = await readdir(full)
  const entries = await Promise.all(
    names.map(async name => {
      const entry = join(full, name)
      return { name, path: entry, isFolder: await isFolder(entry).catch(() => false) }
    }),
  )
  entries.sort(
    (one, other) =>
      Number(other.isFolder) - Number(one.isFolder) ||
      one.name.localeCompare(other.name, undefined, { numeric: true }),
  )
  const parent = dirname(full)
  return { folder: full, parent: parent === full ? undefined : parent, entries }
}

export async function makeFolder(parent: string, name: string): Promise<FolderListing> {
  const folder = join(parent, name)
  await mkdir(folder, { recursive: true })
  return { ...(await listFolder(parent)), chosen: name }
}

async function isFolder(path: string): Promise<boolean> {
  return (await stat(path)).isDirectory()
}
