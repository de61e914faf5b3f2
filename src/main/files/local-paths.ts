import { open, realpath, stat } from 'node:fs/promises'
import { isMissingPathError } from '../../domain/service/service-failures'
import { askDisk } from '../../infrastructure/ask-disk'
import { t } from '../../locales/i18n'
import type { AppWindow } from '../../shell/app-window'
import { openFile, reveal } from '../../shell/desktop'
import { question } from '../../shell/front'

/** Shows an entry of this computer in the file manager. */
export async function revealLocalPath(path: string, window: AppWindow): Promise<void> {
  await ((await exists(path)) ? reveal(path) : showFileNotFoundDialog(path, window))
}

/**
 * Opens a file or folder in its default application, once `findLocally` has told where this computer has it. Any
 * program can print a link to it, so what the desktop would run is only shown in its folder.
 */
export async function openLocalPath(
  path: string,
  window: AppWindow,
  findLocally: () => Promise<string>,
): Promise<void> {
  let localPath: string
  try {
    localPath = await findLocally()
    const found = await askDisk(localPath, () => stat(localPath))
    if (!found.isFile() && !found.isDirectory()) throw new Error('File does not exist.')
  } catch (failure) {
    if (!isMissingPathError(failure)) throw failure
    return showFileNotFoundDialog(path, window)
  }
  await ((await wouldRun(localPath)) ? reveal(localPath) : openFile(localPath))
}

/** What desktops start although it is not marked as executable. A connection of Remmina's names commands to run first. */
const LAUNCHER =
  /\.(app|appimage|bat|command|desktop|exe|fileloc|inetloc|jar|jnlp|lnk|msi|remmina|terminal|tool|webloc|workflow)\/*$/i

/** On disks of Windows, as on many a USB stick, every file is marked as executable. No desktop runs what is called like these. */
const DOCUMENT =
  /\.(avif|csv|docx?|epub|flac|gif|heic|jpe?g|m4a|mkv|mov|mp[34]|od[pst]|ogg|pdf|png|pptx?|tiff?|txt|wav|webm|webp|xlsx?|zip)$/i

/** Where a name does not say what a file is, desktops look at how it begins: here programs, and links of Windows. */
const PROGRAM = /^(MZ|\x7fELF|L\0\0\0)/

async function wouldRun(path: string): Promise<boolean> {
  const names = [path, await realpath(path)]
  if (names.some(name => LAUNCHER.test(name))) return true
  const found = await stat(path)
  const isMarked = (found.mode & 0o111) !== 0 && !names.every(name => DOCUMENT.test(name))
  return found.isFile() && (isMarked || PROGRAM.test(await beginningOf(path)))
}

async function beginningOf(path: string): Promise<string> {
  const file = await open(path)
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(4))
    return buffer.toString('latin1', 0, bytesRead)
  } finally {
    await file.close()
  }
}

export async function exists(path: string): Promise<boolean> {
  try {
    await askDisk(path, () => stat(path))
    return true
  } catch (failure) {
    if (isMissingPathError(failure)) return false
    throw failure
  }
}

async function showFileNotFoundDialog(path: string, over: AppWindow): Promise<void> {
  await question({
    over,
    tone: 'warning',
    title: t('main.dialogs.fileNotFound.title'),
    message: t('main.dialogs.fileNotFound.message'),
    detail: path,
    buttons: [t('common.actions.ok')],
    enter: 0,
    escape: 0,
  })
}
