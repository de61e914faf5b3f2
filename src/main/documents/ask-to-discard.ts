import { baseName } from '../../domain/files/paths'
import { t } from '../../locales/i18n'
import type { AppWindow } from '../../shell/app-window'
import { question } from '../../shell/front'
import type { DocumentRecoveryStore } from './document-recovery-store'

/** Whether windows may close. Their unsaved text goes only when all is agreed, the last question included. */
export async function askToDiscard(
  closing: readonly AppWindow[],
  journal: DocumentRecoveryStore,
  askLast?: () => Promise<boolean>,
): Promise<boolean> {
  const unsaved = closing.filter(({ state }) => state.unsaved)
  for (const window of unsaved) {
    if (!(await askInWindow(window, journal.writtenBy(window)))) return false
  }
  // The windows stay in use beside the last question, and nobody has given up what is typed then.
  const givenUp = unsaved.flatMap(window => journal.writtenBy(window))
  if (askLast && !(await askLast())) return false
  // A full disk must not keep a window from closing.
  await journal.discard(givenUp).catch(error => console.error('Discarding unsaved text failed', error))
  return true
}

/** Names the files, since they may be open in a workspace or on a machine that is not shown. */
async function askInWindow(window: AppWindow, files: { path: string }[]): Promise<boolean> {
  window.raise()
  const answer = await question({
    over: window,
    tone: 'warning',
    message: t('app.confirm.discardUnsaved'),
    detail: files.map(({ path }) => baseName(path)).join(', '),
    buttons: [t('common.actions.continue'), t('common.actions.cancel')],
    enter: 1,
    escape: 1,
  })
  return answer === 0
}
