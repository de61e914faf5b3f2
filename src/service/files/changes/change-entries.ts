/*
 * Moves, copies and deletes entries by path. Conditions such as a free name and a writable folder
 * are checked first, so that a refusal leaves the disk as it was. Copies, moves to another disk
 * and removals of folders may take long and run through `changeThreads`. Copies are built at a
 * draft path and get their real name only when they are complete.
 */
import type { Stats } from 'node:fs'
import { access, constants, lstat, readdir, realpath, rename, unlink } from 'node:fs/promises'
import { basename, dirname } from 'node:path'
import { readsAlike } from '../../../domain/comparable-text'
import { containsFilePath } from '../../../domain/files/paths'
import { invalidArgument } from '../../requests/failure'
import { atPath } from '../clean-path'
import type { Drafts } from '../drafts'
import { undefinedWhenMissing } from '../when-missing'
import { changeThreads } from './change-threads'
import type { Copying } from './changes-thread'
import { publish, requireFreeName } from './publish'

/** Each leaves the time to clear away before its request is due. Older clients wait for a move as for anything else. */
const LONGEST_HASTY_MOVE_MS = 22_000
const LONGEST_COPY_MS = 28 * 60_000

export async function moveEntry(
  source: string,
  destination: string,
  waitsForCopy: boolean,
  drafts: Drafts,
): Promise<void> {
  // Set before the first look at the disk, so slow checks use up the same time. Only a move that
  // turns into a copy is held to it.
  const giveUpAt = Date.now() + (waitsForCopy ? LONGEST_COPY_MS : LONGEST_HASTY_MOVE_MS)
  const found = await atPath(source, path => lstat(path))
  await atPath(source, () => access(dirname(source), constants.W_OK))
  await atPath(destination, async () => {
    // `requireRoom` would find the new spelling taken by the entry itself.
    if (await isOtherSpelling(source, found, destination)) return rename(source, destination)
    await requireRoom(source, found, destination)
    try {
      await publish(source, destination)
    } catch (error) {
      // By now `publish` has taken back what it made at the destination, so the name is free for
      // the copy.
      if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error
      await copyInThread('moveToOtherDisk', { source, destination, giveUpAt }, drafts)
    }
  })
}

export async function copyEntry(source: string, destination: string, drafts: Drafts): Promise<void> {
  const giveUpAt = Date.now() + LONGEST_COPY_MS
  const found = await atPath(source, path => lstat(path))
  await atPath(destination, () => requireRoom(source, found, destination))
  await copyInThread('copy', { source, destination, giveUpAt }, drafts)
}

export async function deleteEntry(path: string, home: string): Promise<void> {
  const found = await lstat(path)
  if (await holdsHome(found, home)) {
    throw invalidArgument(`The home folder and the folders around it cannot be deleted: ${path}`)
  }
  // To `lstat` a link to a folder is no directory, so the link alone goes.
  if (found.isDirectory()) await changeThreads.use(thread => thread.call('remove', path))
  else await unlink(path)
}

async function copyInThread(
  call: 'copy' | 'moveToOtherDisk',
  copying: Omit<Copying, 'draft'>,
  drafts: Drafts,
): Promise<void> {
  // Beside the destination, because `publish` renames the draft, which works only within one disk.
  const { path, discard } = await drafts.beside(copying.destination)
  await changeThreads.use(thread => thread.call(call, { ...copying, draft: path })).finally(discard)
}

async function requireRoom(source: string, found: Stats, destination: string): Promise<void> {
  await requireFreeName(destination)
  // With links resolved, or a folder could slip into itself: if `/b` leads to `/a/sub`, a move of
  // `/a` to `/b/x` is seen to end in `/a/sub`.
  const folder = await realpath(dirname(destination))
  if (found.isDirectory() && containsFilePath(await realpath(source), folder)) {
    throw invalidArgument(`A folder cannot be put inside itself: ${destination}`)
  }
  await access(folder, constants.W_OK)
}

/** On a disk that ignores upper and lower case, "readme" seems to exist when "README" is renamed to it. */
async function isOtherSpelling(source: string, found: Stats, destination: string): Promise<boolean> {
  if (!readsAlike(source, destination)) return false
  const other = await lstat(destination).catch(undefinedWhenMissing)
  if (!other || !isSameEntry(found, other)) return false
  // Two hard links are one entry as well, but then the folder lists the new name, and the move
  // must be refused.
  return !(await readdir(dirname(destination))).includes(basename(destination))
}

/** Compares the entries themselves, since links and letter case give a folder many paths. */
async function holdsHome(found: Stats, home: string): Promise<boolean> {
  const paths = [home, await realpath(home)].flatMap(withFoldersAround)
  return (await Promise.all(paths.map(path => lstat(path)))).some(other => isSameEntry(found, other))
}

function withFoldersAround(path: string): string[] {
  // `/home/me` gives `/home/me`, `/home` and `/`, which is its own parent and ends the recursion.
  return path === dirname(path) ? [path] : [path, ...withFoldersAround(dirname(path))]
}

function isSameEntry(one: Stats, other: Stats): boolean {
  return one.dev === other.dev && one.ino === other.ino
}
