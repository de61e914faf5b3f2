import { t } from '../../locales/i18n'
import { question } from '../../shell/front'
import { windows } from '../../shell/windows'
import { askToDiscard } from '../documents/ask-to-discard'
import { PRODUCT_NAME } from '../product'

export async function askToQuit(): Promise<boolean> {
  for (const window of windows('main')) {
    if (window.state.unsaved && !(await askToDiscard(window))) return false
  }
  const answer = await question({
    tone: 'warning',
    message: t('main.quit.message', { name: PRODUCT_NAME }),
    detail: t('main.quit.detail'),
    buttons: [t('main.quit.confirm'), t('common.actions.cancel')],
    enter: 1,
    escape: 1,
  })
  return answer === 0
}
