import { shownErrorMessage } from '../../../domain/error-message'
import type { ServiceSettings } from '../../../domain/machines/service-settings'
import type { AppPreferences } from '../../../domain/preferences/app-preferences'
import { DEFAULT_SETTINGS_TARGET, type SettingsTarget } from '../../../domain/settings/settings-index'
import type { Keybindings } from '../../../domain/shortcuts/command-registry'
import { t } from '../../../locales/i18n'
import { featureStore } from '../../model/state/feature-store'
import { showErrorToast } from '../../model/toasts/show-toast'

export type ServiceSettingsEdits = Partial<Omit<ServiceSettings, 'version' | 'restartRequiredFields'>>

/** Only what the user has edited is kept, so that Save undoes nothing that was changed elsewhere meanwhile. */
interface SettingsState {
  /** Null while the dialog is closed. */
  target: SettingsTarget | null
  preferenceEdits: Partial<Omit<AppPreferences, 'keybindings'>>
  keybindingEdits: Partial<Keybindings>
  /** Null until the connected service has told its settings. */
  service: { serviceId: string; settings: ServiceSettings; edits: ServiceSettingsEdits } | null
  /** Stands for the save that is under way. */
  saving: symbol | null
  /** The latest failure. */
  error: string | null
}

export const settingsStore = featureStore<SettingsState>(() => ({
  target: null,
  preferenceEdits: {},
  keybindingEdits: {},
  service: null,
  saving: null,
  error: null,
}))

/** A dialog that is open already goes there, and keeps its edits. */
export function openSettings(target = DEFAULT_SETTINGS_TARGET): void {
  // A copy, so that the same row is pointed out once more.
  settingsStore.setState({ target: { ...target } })
}

export function hasUnsavedEdits({ preferenceEdits, keybindingEdits, service }: SettingsState): boolean {
  return [preferenceEdits, keybindingEdits, service?.edits ?? {}].some(edits => Object.keys(edits).length > 0)
}

/** Drops what is not saved. */
export function closeSettings(): void {
  settingsStore.setState(settingsStore.getInitialState())
}

export function showSettingsFailure(failure: unknown): void {
  if (settingsStore.getState().target) settingsStore.setState({ error: shownErrorMessage(failure) })
  else showErrorToast(t('settings.title'), failure)
}
