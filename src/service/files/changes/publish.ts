import { type FileHandle, link, lstat, mkdir, rename, rmdir, unlink, writeFile } from 'node:fs/promises'
import { isRefusal } from '../../../domain/files/is-refusal'
import { Failure } from '../../requests/failure'
import { undefinedWhenMissing } from '../when-missing'

/** Only spares the work for a name that is taken already. `publish` decides. */
export async function requireFreeName(path: string): Promise<void> {
  if (await lstat(path).catch(undefinedWhenMissing)) {
    throw new Failure('EEXIST', `Destination already exists: ${path}`)
  }
}

/** Gives an entry another name on its disk. Unlike a plain rename it never replaces what has that name. */
export async function publish(source: string, destination: string): Promise<void> {
  const found = await lstat(source)
  // A Mac would link what a symbolic link leads to.
  const isLinkable = !found.isSymbolicLink()
  if (found.isDirectory()) {
    await mkdir(destination)
    await orUndo(rename(source, destination), () => rmdir(destination))
  } else if (isLinkable && (await isGranted(link(source, destination)))) {
    await orUndo(unlink(source), () => unlink(destination))
  } else {
    await writeFile(destination, '', { flag: 'wx' })
    await orUndo(rename(source, destination), () => unlink(destination))
  }
}

export async function setMode(file: FileHandle, mode: number): Promise<void> {
  await isGranted(file.chmod(mode))
}

async function isGranted(attempt: Promise<void>): Promise<boolean> {
  try {
    await attempt
    return true
  } catch (error) {
    if (isRefusal(error)) return false
    throw error
  }
}

async function orUndo(step: Promise<void>, undo: () => Promise<void>): Promise<void> {
  try {
    await step
  } catch (error) {
    await undo()
    throw error
  }
}
