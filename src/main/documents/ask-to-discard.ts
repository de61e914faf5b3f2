import { t } from '../../locales/i18n'
import type { AppWindow } from '../../shell/app-window'
import { question } from '../../shell/front'

/** Whether a window may close although its documents hold unsaved text. */
export async function askToDiscard(window: AppWindow): Promise<boolean> {
  window.raise()
  const answer = await question({
    over: window,
    tone: 'warning',
    message: t('app.confirm.discardUnsaved'),
    buttons: [t('common.actions.continue'), t('common.actions.cancel')],
    enter: 1,
    escape: 1,
  })
  return answer === 0
}
