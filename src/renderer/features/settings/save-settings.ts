import { followPreferences } from '../../model/preferences/change-preferences'
import { saveServiceSettings } from './edit-service-settings'
import { closeSettings, settingsStore, showSettingsFailure } from './settings-store'

/** Stores all edits and closes the dialog. After a failure it stays as it is. */
export async function saveSettings(): Promise<void> {
  if (settingsStore.getState().saving) return
  const saving = Symbol()
  // The user may close the dialog meanwhile, and open it anew.
  const isSameDialog = () => settingsStore.getState().saving === saving
  settingsStore.setState({ saving })
  try {
    // The user may also go on editing.
    for (let isDone = false; !isDone && isSameDialog(); ) isDone = await saveEdits()
    if (isSameDialog()) closeSettings()
  } catch (failure) {
    if (isSameDialog()) settingsStore.setState({ saving: null })
    showSettingsFailure(failure)
  }
}

/** The service's settings, then the preferences. False when there are newer edits by now. */
async function saveEdits(): Promise<boolean> {
  const { target, preferenceEdits, keybindingEdits } = settingsStore.getState()
  await saveServiceSettings()
  const latest = await quilfen.getAppPreferences()
  const keybindings = { ...latest.keybindings, ...keybindingEdits }
  // Whoever saves what stands there has set the browser up.
  const browserSetupCompleted = latest.browserSetupCompleted || target?.tab === 'browser'
  followPreferences(
    await quilfen.setAppPreferences({ ...latest, ...preferenceEdits, browserSetupCompleted, keybindings }),
  )
  const now = settingsStore.getState()
  return (
    now.preferenceEdits === preferenceEdits &&
    now.keybindingEdits === keybindingEdits &&
    Object.keys(now.service?.edits ?? {}).length === 0
  )
}
