import { copyFile, mkdir, rename, rm, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { keepBothFileName } from '../../../domain/files/file-names'
import { downloadsFolder } from '../../../shell/computer'

/** Replaces nothing there, and gives the file's new path. */
export async function moveToDownloads(path: string): Promise<string> {
  const target = await claimFreeName(downloadsFolder(), basename(path))
  try {
    // The folder may lie on another disk.
    await rename(path, target).catch(() => copyFile(path, target))
  } catch (failure) {
    await rm(target)
    throw failure
  }
  await rm(path, { force: true })
  return target
}

async function claimFreeName(folder: string, wanted: string): Promise<string> {
  await mkdir(folder, { recursive: true })
  const taken = new Set<string>()
  for (let name = wanted; ; name = keepBothFileName(wanted, false, taken)) {
    try {
      await writeFile(join(folder, name), '', { flag: 'wx', mode: 0o600 })
      return join(folder, name)
    } catch (failure) {
      if ((failure as NodeJS.ErrnoException).code !== 'EEXIST') throw failure
      taken.add(name)
    }
  }
}
