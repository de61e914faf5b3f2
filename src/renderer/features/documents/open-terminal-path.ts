/*
 * Asks what a path is, then shows a folder in the sidebar, or opens a file as the preference says
 * and reveals it there once that has worked. The view is checked again after waiting, so a slow
 * answer does not disturb a user who has moved on.
 */
import type { SourceLocation } from '../../../domain/documents/source-location'
import { t } from '../../../locales/i18n'
import { revealInFileSidebar, showInFileSidebar } from '../../model/files/reveal-in-sidebar'
import { shell } from '../../model/state/shell-store'
import { stillShown } from '../../model/state/still-shown'
import { showErrorToast } from '../../model/toasts/show-toast'
import { openDocument } from './open-document'

/** Follows a link to a path of the shown machine: a file opens, and a folder shows in the explorer. */
export async function openTerminalPath(path: string, location?: SourceLocation): Promise<void> {
  const [isSameMachine, isSameView] = [stillShown('machine'), stillShown('view')]
  try {
    const { isDirectory } = await quilfen.statPath(path)
    if (!isSameView()) return
    if (isDirectory) showInFileSidebar(path)
    else if (shell.getState().preferences.fileLinkAction === 'default-app') {
      await quilfen.openPathInDefaultApplication(path)
      if (isSameView()) revealInFileSidebar(path)
    } else if (await openDocument(path, { location })) revealInFileSidebar(path)
  } catch (failure) {
    // Told even if the view has changed, as long as the machine is the same.
    if (isSameMachine()) showErrorToast(t('app.errors.openPath'), failure)
  }
}
