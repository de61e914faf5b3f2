import { t } from '../../../locales/i18n'
import { shell } from '../../model/state/shell-store'
import { showErrorToast } from '../../model/toasts/show-toast'

export async function loadConnectionProfiles(): Promise<void> {
  try {
    shell.setState({ connectionProfiles: await quilfen.listConnectionProfiles() })
  } catch (failure) {
    showErrorToast(t('app.errors.loadServers'), failure)
  }
  shell.setState({ profilesLoaded: true })
}
