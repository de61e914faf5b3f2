import type { AppPreferences } from '../../domain/preferences/app-preferences'
import type { ClientIdentityStore } from '../../infrastructure/client-identity'
import type { MachineConnector } from './machine-connector'
import { reachLocalMachine } from './reach-local-machine'
import { LOCAL_CONNECTION_KEY } from './shared-connections'

/**
 * Reaches this computer's service while the first window opens, if its page is going to ask for that. The page then
 * finds the connection, or learns for itself why there is none.
 */
export function connectAhead(
  connector: MachineConnector,
  identities: ClientIdentityStore,
  { lastActiveConnectionId }: AppPreferences,
): void {
  if (lastActiveConnectionId !== null) return
  connector.connect(LOCAL_CONNECTION_KEY, () => reachLocalMachine(identities, false)).catch(() => {})
}
