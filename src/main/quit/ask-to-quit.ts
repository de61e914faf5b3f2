/*
 * Asks the user whether to quit, with an extra paragraph while files are being transferred.
 */
import { t } from '../../locales/i18n'
import { question } from '../../shell/front'
import { isTransferring } from '../files/transfers/report-file-transfer'
import { PRODUCT_NAME } from '../product'

export async function askToQuit(): Promise<boolean> {
  const answer = await question({
    tone: 'warning',
    message: t('main.quit.message', { name: PRODUCT_NAME }),
    detail: [isTransferring() && t('main.quit.transfers'), t('main.quit.detail')]
      .filter(Boolean)
      .join('\n\n'),
    buttons: [t('main.quit.confirm'), t('common.actions.cancel')],
    enter: 1,
    escape: 1,
  })
  // Button 0 confirms. Enter and Escape choose 1, so a hasty key cancels.
  return answer === 0
}
