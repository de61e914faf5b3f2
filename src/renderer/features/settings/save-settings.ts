import { followPreferences } from '../../model/preferences/change-preferences'
import { shell } from '../../model/state/shell-store'
import { openBrowserView } from '../browser/tabs/open-browser-view'
import { saveServiceSettings } from './edit-service-settings'
import { closeSettings, settingsStore, showSettingsFailure } from './settings-store'

/** Stores the service's settings, then the preferences, and closes the dialog. After a failure it stays as it is. */
export async function saveSettings(): Promise<void> {
  const { target, preferenceEdits, keybindingEdits, saving: running } = settingsStore.getState()
  if (running) return
  const saving = Symbol()
  // The user may close the dialog meanwhile, and open it anew.
  const isSameDialog = () => settingsStore.getState().saving === saving
  settingsStore.setState({ saving })
  try {
    await saveServiceSettings()
    // Whoever saves what stands there has set the browser up.
    const setup = target?.tab === 'browser' ? { browserSetupCompleted: true } : {}
    const wasSetUp = shell.getState().preferences.browserSetupCompleted
    const saved = await quilfen.setAppPreferences({
      ...preferenceEdits,
      ...setup,
      keybindings: keybindingEdits,
    })
    followPreferences(saved)
    if (saved.browserSetupCompleted && !wasSetUp) openBrowserView()
    if (!isSameDialog()) return
    const now = settingsStore.getState()
    const isAllSaved =
      now.preferenceEdits === preferenceEdits &&
      now.keybindingEdits === keybindingEdits &&
      Object.keys(now.service?.edits ?? {}).length === 0
    if (isAllSaved) closeSettings()
    // The user has gone on editing, and decides on that later.
    else settingsStore.setState({ saving: null })
  } catch (failure) {
    if (isSameDialog()) settingsStore.setState({ saving: null })
    showSettingsFailure(failure)
  }
}
