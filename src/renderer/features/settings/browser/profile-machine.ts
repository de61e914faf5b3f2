/*
 * Gathers what the shell store knows about the connected machine, together with its browser
 * profiles, into one object, or null when no service is connected.
 */
import { useMemo } from 'react'
import type { BrowserProfiles } from '../../../../domain/browser/browser-profiles'
import { useTranslator } from '../../../kit/localization/use-translator'
import { connectedServiceId, isRemoteMachine } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import { useBrowserProfiles } from '../../browser/profiles'

/** The connected machine, as the settings of its browser profiles need it. */
export interface BrowserProfileMachine {
  serviceId: string
  /** It is this computer. */
  local: boolean
  label: string
  profiles: BrowserProfiles
  /** Why no sign-ins can continue elsewhere, in the service's words. */
  continuationUnavailable: string | null
}

export function useBrowserProfileMachine(): BrowserProfileMachine | null {
  const { t } = useTranslator()
  const serviceId = useShell(connectedServiceId)
  const isRemote = useShell(isRemoteMachine)
  const name = useShell(({ machineDisplayName }) => machineDisplayName)
  // An empty reason becomes null as well, so readers need to test only for null to learn that
  // continuing is possible.
  const reason = useShell(({ snapshot }) => snapshot?.browserContinuationUnavailable || null)
  const profiles = useBrowserProfiles()
  // Keeps the same object until one of its inputs changes, so it can serve as a prop or
  // dependency. The hooks above must run even when the result is null, hence the test in here.
  return useMemo(() => {
    if (serviceId === null) return null
    // The name is used only for a remote machine, with a general label if it has none; the local
    // one is always called "this computer" in the user's language.
    const label = isRemote ? (name ?? t('app.machine.thisMachine')) : t('app.machine.thisComputer')
    return { serviceId, local: !isRemote, label, profiles, continuationUnavailable: reason }
  }, [serviceId, isRemote, name, reason, profiles, t])
}
