import type { ClientIdentityStore } from '../../infrastructure/client-identity'
import { computer } from '../../shell/application'
import type { SavedMachines } from './saved-machines'
import type { SharedConnection } from './shared-connections'
import type { UpdateNeeded } from './update-needed'

/** Connects a saved machine's service. What speaks SSH is loaded with the first such machine. */
export async function reachRemoteMachine(
  saved: SavedMachines,
  identities: ClientIdentityStore,
  profileId: string,
  installAllowed: boolean,
): Promise<SharedConnection | UpdateNeeded> {
  const { RemoteMachines } = await import('./remote-machines')
  return new RemoteMachines(saved, identities, computer).reach(profileId, installAllowed)
}
