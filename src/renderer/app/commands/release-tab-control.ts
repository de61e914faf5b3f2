import { t } from '../../../locales/i18n'
import { askForControl, controlledTab } from '../../model/leases/tab-control'
import { shell } from '../../model/state/shell-store'
import { showErrorToast } from '../../model/toasts/show-toast'

/** Gives control of the shown tab back, so that another client can have it. Nobody wanting it, it returns. */
export async function releaseTabControl(): Promise<void> {
  const controlled = controlledTab(shell.getState())
  if (!controlled) return
  shell.setState({ currentLease: null })
  try {
    await quilfen.releaseControl(controlled.tab.id, controlled.epoch)
    await askForControl()
  } catch (failure) {
    showErrorToast(t('app.errors.takeControl'), failure)
  }
}
