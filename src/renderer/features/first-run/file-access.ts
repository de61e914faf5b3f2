import { asOne } from '../../../domain/as-one'
import type { ServiceIdentity } from '../../../domain/machines/connecting'
import { t } from '../../../locales/i18n'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { showErrorToast } from '../../model/toasts/show-toast'
import { firstRun } from './first-run-store'

/** macOS keeps most files from the service of this computer until the user allows it to read them. */
export function keepFileAccessQuestion(): () => void {
  return asOne(
    shell.subscribe(localMac, async mac => {
      const isUnasked = mac !== null && !(await quilfen.isLocalAppDataAccessPromptDismissed())
      if (localMac(shell.getState()) === mac) firstRun.setState({ fileAccessUnasked: isUnasked })
    }),
    quilfen.onLocalAppDataAccessGuideClosed(askForFileAccessLater),
  )
}

export function askForFileAccessLater(): void {
  firstRun.setState({ fileAccessUnasked: false })
}

export async function neverAskForFileAccess(): Promise<void> {
  try {
    await quilfen.dismissLocalAppDataAccessPrompt()
    firstRun.setState({ fileAccessUnasked: false })
  } catch (failure) {
    showErrorToast(t('app.errors.savePromptPreference'), failure)
  }
}

export async function openFileAccessSettings(): Promise<void> {
  try {
    await quilfen.openLocalAppDataAccessSettings()
  } catch (failure) {
    showErrorToast(t('app.errors.openSystemSettings'), failure)
  }
}

/** The service in use, if it runs on this computer and that is a Mac. */
function localMac({
  connectionState,
  activeConnectionId,
  serviceIdentity,
}: ShellState): ServiceIdentity | null {
  const isLocal = connectionState === 'connected' && activeConnectionId === null
  return isLocal && serviceIdentity?.os === 'macos' ? serviceIdentity : null
}
