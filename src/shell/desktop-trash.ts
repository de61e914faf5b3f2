import { randomBytes } from 'node:crypto'
import { access, constants, cp, lstat, mkdir, realpath, rename, rm, writeFile } from 'node:fs/promises'
import { basename, dirname, join, relative } from 'node:path'
import { freedesktopFolder } from './computer'

/**
 * Into the Trash folders that the desktops of Linux share: the home folder's, or that of the entry's own disk. That is one
 * rename, so the entry goes as a whole or stays as a whole. Only where the disk can have no Trash, it is copied home.
 */
export async function moveToDesktopTrash(path: string): Promise<void> {
  const entry = join(await realpath(dirname(path)), basename(path))
  const home = join(freedesktopFolder('XDG_DATA_HOME', '.local/share'), 'Trash')
  try {
    await putInto(home, entry, entry)
  } catch (failure) {
    if (codeOf(failure) !== 'EXDEV') throw failure
    const top = await topOfDisk(dirname(entry))
    const trash = await ownTrashAt(top).catch(failure => {
      if (['EACCES', 'EPERM', 'EROFS'].includes(codeOf(failure))) return undefined
      throw failure
    })
    if (trash) await putInto(trash, entry, relative(top, entry))
    else {
      await access(dirname(entry), constants.W_OK)
      await putInto(home, entry, entry, copyWhole)
      // Should this stop half-way, all of it is in the Trash.
      await rm(entry, { recursive: true })
    }
  }
}

async function copyWhole(entry: string, copy: string): Promise<void> {
  const options = { recursive: true, preserveTimestamps: true, verbatimSymlinks: true, errorOnExist: true }
  // A socket cannot be copied, and the program behind it makes it anew.
  const filter = async (path: string) => path === entry || !(await lstat(path)).isSocket()
  try {
    await cp(entry, copy, { ...options, filter })
  } catch (failure) {
    await rm(copy, { recursive: true, force: true })
    throw failure
  }
}

function codeOf(failure: unknown): string {
  return (failure as NodeJS.ErrnoException).code ?? ''
}

async function putInto(
  trash: string,
  entry: string,
  origin: string,
  move: (from: string, to: string) => Promise<void> = rename,
): Promise<void> {
  // Fifty characters keep the longest name short enough.
  const name = `${randomBytes(6).toString('hex')}-${[...basename(entry)].slice(-50).join('')}`
  const record = join(trash, 'info', `${name}.trashinfo`)
  const encoded = origin.split('/').map(encodeURIComponent).join('/')
  for (const part of ['files', 'info']) await mkdir(join(trash, part), { recursive: true, mode: 0o700 })
  try {
    await writeFile(record, `[Trash Info]\nPath=${encoded}\nDeletionDate=${localTime()}\n`, { flag: 'wx' })
    await move(entry, join(trash, 'files', name))
  } catch (failure) {
    await rm(record, { force: true })
    throw failure
  }
}

async function topOfDisk(folder: string): Promise<string> {
  const [own, around] = await Promise.all([lstat(folder), lstat(dirname(folder))])
  return folder === '/' || own.dev !== around.dev ? folder : topOfDisk(dirname(folder))
}

/**
 * On a disk that others can write to, one of them may have made the folder first. On some that are mounted from Windows or
 * over SSH, everything belongs to somebody else.
 */
async function ownTrashAt(top: string): Promise<string | undefined> {
  const user = process.getuid!()
  const trash = join(top, `.Trash-${user}`)
  await mkdir(trash, { recursive: true, mode: 0o700 })
  const found = await lstat(trash)
  return found.isDirectory() && found.uid === user ? trash : undefined
}

function localTime(): string {
  const now = new Date()
  return new Date(now.getTime() - now.getTimezoneOffset() * 60_000).toISOString().slice(0, 19)
}
