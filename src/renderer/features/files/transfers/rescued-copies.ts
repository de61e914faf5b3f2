/*
 * Shows a warning toast for each rescued copy, naming its path. At the start the whole list is
 * taken from `quilfen` first.
 */
import { t } from '../../../../locales/i18n'
import { showToast } from '../../../model/toasts/show-toast'

export function tellOfRescuedCopy(path: string): void {
  showToast({
    tone: 'warning',
    title: t('files.transfer.rescued.title'),
    detail: t('files.transfer.rescued.detail', { path }),
  })
}

export async function tellOfCopiesRescuedAtStart(): Promise<void> {
  for (const path of await quilfen.takeRescuedCopies()) tellOfRescuedCopy(path)
}
