import { shownName } from '../../../domain/files/shown-name'
import type { ConnectionProfile } from '../../../domain/machines/connection-profile'
import type { SavedServer } from '../../../domain/machines/server-form'
import { isScopeOfMachine } from '../../../domain/workspaces/view-scope'
import { t } from '../../../locales/i18n'
import { askToConfirm } from '../../model/dialogs/ask-to-confirm'
import { popupSlot } from '../../model/dialogs/popup-slot'
import { showErrorToast } from '../../model/toasts/show-toast'
import { unsavedPlaces } from '../documents/recovery-journal'

/** Without a server to edit, it adds one. */
export const serverDialog = popupSlot<{ edited?: SavedServer }>()

export function openNewServer(): void {
  serverDialog.open({})
}

/** Gives whether the dialog has opened. Why it has not is shown. */
export async function openServerSettings(listed: ConnectionProfile): Promise<boolean> {
  const { connectionId } = listed
  try {
    // A connect adds to the stored profile what it has learnt about the service.
    const [profiles, override] = await Promise.all([
      quilfen.listConnectionProfiles(),
      quilfen.getLocalConnectionOverride(connectionId),
    ])
    const profile = profiles.find(profile => profile.connectionId === connectionId) ?? listed
    serverDialog.open({ edited: { profile, override } })
    return true
  } catch (failure) {
    showErrorToast(t('app.errors.openServerSettings'), failure)
    return false
  }
}

/** Asks first. The sessions on the machine run on. */
export async function forgetServer({ connectionId, displayName }: ConnectionProfile): Promise<void> {
  const action = t('app.sidebar.forgetServer')
  const forgetting = t('app.sidebar.forgetServerConfirm', { name: displayName })
  try {
    const unsaved = (await unsavedPlaces()).filter(({ scope }) => isScopeOfMachine(scope, connectionId))
    const unsent = await quilfen.listUnsentTitles(connectionId)
    const names = [...new Set([...unsaved.map(({ path }) => shownName(path)), ...unsent])].join(', ')
    const question =
      names === '' ? forgetting : `${forgetting}\n\n${t('app.sidebar.forgetServerUnsaved', { names })}`
    if (!(await askToConfirm({ title: action, question, action }))) return
    await quilfen.removeConnectionProfile(connectionId)
  } catch (failure) {
    showErrorToast(t('app.errors.forgetServer'), failure)
  }
}
