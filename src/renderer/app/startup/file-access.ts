/*
 * Keeps the flag `fileAccessUnasked` in step with the connected service and carries out the user's
 * answers to the question. The subscription sets the flag, and the answers clear it, for now or
 * for good.
 */
import { shallow } from 'zustand/vanilla/shallow'
import { t } from '../../../locales/i18n'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { showErrorToast } from '../toasts/show-toast'

/** macOS keeps most files from the service of this computer until the user allows it to read them. */
export function keepFileAccessQuestion(): () => void {
  return shell.subscribe(
    state => [isLocalMac(state), state.serviceIdentity],
    async ([isMac]) => {
      // Away from a local Mac the stored dismissal is not even read.
      const isUnasked = isMac === true && !(await quilfen.isLocalAppDataAccessPromptDismissed())
      // The machine may have changed during the wait, so the state is checked again.
      shell.setState({ fileAccessUnasked: isUnasked && isLocalMac(shell.getState()) })
    },
    { equalityFn: shallow },
  )
}

export function askForFileAccessLater(): void {
  shell.setState({ fileAccessUnasked: false })
}

export async function neverAskForFileAccess(): Promise<void> {
  try {
    await quilfen.dismissLocalAppDataAccessPrompt()
    // Cleared only once the answer is stored; after a failure the question stays.
    shell.setState({ fileAccessUnasked: false })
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

function isLocalMac({ connectionState, activeConnectionId, serviceIdentity }: ShellState): boolean {
  return connectionState === 'connected' && activeConnectionId === null && serviceIdentity?.os === 'macos'
}
