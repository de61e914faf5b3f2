import { type ConnectionProfile, sshAddress } from '../../../domain/machines/connection-profile'
import { t } from '../../../locales/i18n'
import { LOCAL_MACHINE_ID } from '../../model/state/selectors'

/** A machine that the window can show. `connectToSavedMachine` takes its id. */
export interface MachineChoice {
  id: string
  name: string
  /** How it is reached. */
  detail: string
  /** What else people look for it by. */
  keywords: string[]
}

/** This computer first, then the saved servers. */
export function machineChoices(profiles: readonly ConnectionProfile[]): MachineChoice[] {
  return [
    {
      id: LOCAL_MACHINE_ID,
      name: t('common.labels.thisMac'),
      detail: t('app.machine.localService'),
      keywords: ['local'],
    },
    ...profiles.map(profile => ({
      id: profile.connectionId,
      name: profile.displayName,
      detail: sshAddress(profile),
      keywords: [...profile.hostnames, profile.sshUsername],
    })),
  ]
}
