import type { AppPreferences } from '../../../domain/preferences/app-preferences'
import { SerializedSave } from '../../../domain/preferences/serialized-save'
import { t } from '../../../locales/i18n'
import { shell } from '../state/shell-store'
import { showErrorToast } from '../toasts/show-toast'
import { adoptPreferences } from './page-preferences'

/** Shows changed preferences at once, and stores them for all windows. */
export function changePreferences(changes: Partial<AppPreferences>): void {
  shell.setState(({ preferences }) => ({ preferences: { ...preferences, ...changes } }))
  unsaved = { ...unsaved, ...changes }
  saving.submit(unsaved)
}

/** The same for controls that go back when what they show could not be stored. */
export function changePreferencesOrRestore(changes: Partial<AppPreferences>): void {
  const { preferences } = shell.getState()
  const changed = Object.keys(changes).map(name => [name, preferences[name as keyof AppPreferences]])
  former = { ...Object.fromEntries(changed), ...former }
  changePreferences(changes)
}

/** Takes over what the core tells all windows, unless this one has newer changes on their way. */
export function followPreferences(record: AppPreferences): void {
  if (!saving.busy) adoptPreferences(record)
}

let unsaved: Partial<AppPreferences> = {}
let former: Partial<AppPreferences> = {}

const saving = new SerializedSave((changes: Partial<AppPreferences>) => quilfen.setAppPreferences(changes), {
  onSaved(record) {
    unsaved = {}
    former = {}
    adoptPreferences(record)
  },
  onFailed(failure) {
    // The window remembers its machine without being asked to.
    const isUsersChange = Object.keys(unsaved).some(name => name !== 'lastActiveConnectionId')
    if (isUsersChange) showErrorToast(t('app.errors.savePreferences'), failure)
    const restored = former
    former = {}
    unsaved = Object.fromEntries(Object.entries(unsaved).filter(([name]) => !(name in restored)))
    shell.setState(({ preferences }) => ({ preferences: { ...preferences, ...restored } }))
  },
})
