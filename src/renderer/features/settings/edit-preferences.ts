/*
 * Pairs a stored preference or keybinding with the edit that may lie over it. Reading prefers the
 * edit; onChange writes only to the settings store, and the stored preferences stay as they are
 * until saveSettings sends the edits.
 */
import type { AppPreferences } from '../../../domain/preferences/app-preferences'
import type { AppCommand } from '../../../domain/shortcuts/command-registry'
import { useShell } from '../../model/state/shell-store'
import { settingsStore } from './settings-store'

export interface Edited<Value> {
  value: Value
  onChange: (value: Value) => void
}

/** A preference as the dialog shows it, with the way to edit it: the two properties of its control. */
export function usePreference<Name extends Exclude<keyof AppPreferences, 'keybindings'>>(
  name: Name,
): Edited<AppPreferences[Name]> {
  const stored = useShell(({ preferences }) => preferences[name])
  // Holds only what was touched. The fallback below applies to null and undefined alone, so an
  // edit to false or to an empty text still wins over the stored value.
  const edits: Partial<AppPreferences> = settingsStore.use(({ preferenceEdits }) => preferenceEdits)
  return {
    value: edits[name] ?? stored,
    onChange: value =>
      settingsStore.setState(({ preferenceEdits }) => ({
        preferenceEdits: { ...preferenceEdits, [name]: value },
      })),
  }
}

export function useKeybinding(command: AppCommand): Edited<string> {
  const stored = useShell(({ preferences }) => preferences.keybindings[command])
  const edited = settingsStore.use(({ keybindingEdits }) => keybindingEdits[command])
  return {
    value: edited ?? stored,
    // Builds a new object from the latest edits, so edits of other commands are kept. saveSettings
    // compares these objects by identity to notice edits made while it was saving, so they must
    // not be changed in place.
    onChange: stroke =>
      settingsStore.setState(({ keybindingEdits }) => ({
        keybindingEdits: { ...keybindingEdits, [command]: stroke },
      })),
  }
}
