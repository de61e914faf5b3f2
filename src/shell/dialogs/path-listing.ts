/*
 * Turns a typed or chosen path into a sorted listing of its folder, and answers whether paths
 * exist. Looks at single paths go through askDisk; those for links and isInReach also pass through
 * soon, which gives up after LONGEST_LOOK_MS.
 */
import { type Dirent, existsSync } from 'node:fs'
import { mkdir, readdir, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, dirname, join, resolve } from 'node:path'
import { askDisk, LONGEST_LOOK_MS } from '../../infrastructure/ask-disk'
import { inTime } from '../in-time'
import type { FolderEntry, FolderListing } from '../page/dialog-model'

/** Of thousands of links, the last would wait for too long. */
const AT_ONCE = 500

/** What the user can choose in a folder, folders first. For a file it is the file's folder. */
export async function listFolder(path: string, from = ''): Promise<FolderListing> {
  // "~" and "~/notes" start at home, but "~notes" stays a plain name. An absolute path ignores
  // "from".
  const full = resolve(from, path.replace(/^~(?=\/|$)/, homedir()))
  // For "/a/b.txt" this lists "/a" with "b.txt" chosen. A path that does not exist rejects here,
  // since stat fails.
  if (!(await isFolder(full))) return { ...(await listFolder(dirname(full))), chosen: basename(full) }
  const found = await readdir(full, { withFileTypes: true })
  const entries: FolderEntry[] = []
  for (let at = 0; at < found.length; at += AT_ONCE) {
    entries.push(...(await Promise.all(found.slice(at, at + AT_ONCE).map(readEntry))))
  }
  // Numeric order puts "file2" before "file10".
  entries.sort(
    (one, other) =>
      Number(other.isFolder) - Number(one.isFolder) ||
      one.name.localeCompare(other.name, undefined, { numeric: true }),
  )
  // At the root, dirname gives the same path back, so there is no parent.
  const parent = dirname(full)
  return { folder: full, parent: parent === full ? undefined : parent, entries }
}

export async function makeFolder(parent: string, name: string): Promise<FolderListing> {
  const folder = join(parent, name)
  await mkdir(folder, { recursive: true })
  return { ...(await listFolder(dirname(folder))), chosen: basename(folder) }
}

async function readEntry(entry: Dirent): Promise<FolderEntry> {
  const path = join(entry.parentPath, entry.name)
  // A Dirent describes the link itself, so its target needs a look of its own; a broken link is
  // listed as a file.
  const leadsToFolder = entry.isSymbolicLink() && (await soon(isFolder(path)))
  return { name: entry.name, path, isFolder: leadsToFolder || entry.isDirectory() }
}

export function isThere(path: string): Promise<boolean> {
  return askDisk(path, () => existsSync(path))
}

export function isInReach(path: string): Promise<boolean> {
  return soon(isThere(path))
}

/** False, too, when a drive does not answer. */
async function soon(look: Promise<boolean>): Promise<boolean> {
  const answer = look.catch(() => false)
  return (await inTime(answer, LONGEST_LOOK_MS)) ?? false
}

async function isFolder(path: string): Promise<boolean> {
  return (await askDisk(path, () => stat(path))).isDirectory()
}
