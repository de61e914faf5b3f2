import type { SettingId } from '../../../domain/settings/settings-index'
import { IS_MAC } from '../../kit/keys/is-mac'

/** What cannot work on this computer, or with this installation, has no row. */
export function isSettingOffered(id: SettingId): boolean {
  if (id === 'application.file-access') return IS_MAC
  return id !== 'application.updates' || quilfen.offersUpdates
}
