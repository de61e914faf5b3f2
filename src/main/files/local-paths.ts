import { realpath, stat } from 'node:fs/promises'
import { isMissingPathError } from '../../domain/service/service-failures'
import { t } from '../../locales/i18n'
import type { AppWindow } from '../../shell/app-window'
import { openFile, reveal } from '../../shell/desktop'
import { question } from '../../shell/front'

/** Shows an entry of this computer in the file manager. */
export async function revealLocalPath(path: string, window: AppWindow): Promise<void> {
  await ((await exists(path)) ? reveal(path) : showFileNotFoundDialog(path, window))
}

/**
 * Opens an entry of this computer in its default application. Any program can print a link to it, so what the desktop
 * would run is only shown in its folder.
 */
export async function openLocalPath(path: string, window: AppWindow): Promise<void> {
  if (!(await exists(path))) await showFileNotFoundDialog(path, window)
  else if (await wouldRun(path)) await reveal(path)
  else await openFile(path)
}

/** What desktops start although it is not marked as executable. */
const LAUNCHER =
  /\.(app|appimage|bat|command|desktop|exe|fileloc|inetloc|jar|jnlp|lnk|msi|terminal|tool|webloc|workflow)\/*$/i

async function wouldRun(path: string): Promise<boolean> {
  const found = await stat(path)
  return (
    (found.isFile() && (found.mode & 0o111) !== 0) ||
    LAUNCHER.test(path) ||
    LAUNCHER.test(await realpath(path))
  )
}

async function exists(path: string): Promise<boolean> {
  try {
    await stat(path)
    return true
  } catch (failure) {
    if (isMissingPathError(failure)) return false
    throw failure
  }
}

function showFileNotFoundDialog(path: string, over: AppWindow): Promise<number> {
  return question({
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
