import { stat } from 'node:fs/promises'
import { isMissingPathError } from '../../domain/service/service-failures'
import { t } from '../../locales/i18n'
import { openFile, reveal } from '../../shell/desktop'
import { question } from '../../shell/front'
import type { AppWindow } from '../../shell/windows'

/** Shows an entry of this computer in the file manager. */
export async function revealLocalPath(path: string, window: AppWindow): Promise<void> {
  await ((await exists(path)) ? reveal(path) : showFileNotFoundDialog(path, window))
}

/** Opens an entry of this computer in its default application. */
export async function openLocalPath(path: string, window: AppWindow): Promise<void> {
  await ((await exists(path)) ? openFile(path) : showFileNotFoundDialog(path, window))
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
