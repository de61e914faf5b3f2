/*
 * Moves a file or folder into the downloads under a name that is still free there. An empty file
 * or folder claims that name first, the content then takes its place, and the source goes last. A
 * failed move therefore gives the name back and leaves the source where it was.
 */
import { createReadStream } from 'node:fs'
import { cp, lstat, mkdir, rename, rm, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { keepBothFileName } from '../../../domain/files/file-names'
import { downloadsFolder } from '../../../shell/computer'

/** Replaces nothing there, and gives the file's new path. */
export async function moveToDownloads(path: string): Promise<string> {
  const isFolder = (await lstat(path)).isDirectory()
  const target = await claimFreeName(downloadsFolder(), basename(path), isFolder)
  try {
    // The downloads may lie on another disk, and `cp` copies no file to one that refuses modes.
    await rename(path, target).catch(() =>
      isFolder
        ? cp(path, target, { recursive: true, verbatimSymlinks: true })
        : writeFile(target, createReadStream(path)),
    )
  } catch (failure) {
    await rm(target, { recursive: true })
    throw failure
  }
  // After a rename nothing is left here, which `force` tolerates. After a copy this removes the
  // source.
  await rm(path, { recursive: true, force: true })
  return target
}

async function claimFreeName(folder: string, wanted: string, isFolder: boolean): Promise<string> {
  await mkdir(folder, { recursive: true })
  const taken = new Set<string>()
  for (let name = wanted; ; name = keepBothFileName(wanted, isFolder, taken)) {
    const target = join(folder, name)
    try {
      // Looking and claiming are one step: an existing name fails with EEXIST, and the loop tries
      // another.
      await (isFolder ? mkdir(target) : writeFile(target, '', { flag: 'wx', mode: 0o600 }))
      return target
    } catch (failure) {
      if ((failure as NodeJS.ErrnoException).code !== 'EEXIST') throw failure
      taken.add(name)
    }
  }
}
