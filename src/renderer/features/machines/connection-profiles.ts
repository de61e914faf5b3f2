import type { ConnectionProfile } from '../../../domain/machines/connection-profile'
import { t } from '../../../locales/i18n'
import { shell } from '../../model/state/shell-store'
import { showErrorToast } from '../../model/toasts/show-toast'

export async function loadConnectionProfiles(): Promise<void> {
  try {
    followConnectionProfiles(await quilfen.listConnectionProfiles())
  } catch (failure) {
    showErrorToast(t('app.errors.loadServers'), failure)
  }
  shell.setState({ profilesLoaded: true })
}

/** The shown machine takes a new name at once, and keeps its last one when it is forgotten. */
export function followConnectionProfiles(connectionProfiles: ConnectionProfile[]): void {
  const { activeConnectionId } = shell.getState()
  const shown = connectionProfiles.find(({ connectionId }) => connectionId === activeConnectionId)
  shell.setState({ connectionProfiles, ...(shown && { machineDisplayName: shown.displayName }) })
}
