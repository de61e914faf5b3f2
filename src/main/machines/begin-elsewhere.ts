import type { ClientIdentityStore } from '../../infrastructure/client-identity'
import type { AppPreferenceStore } from '../preferences/preference-store'
import type { MachineConnector } from './machine-connector'
import { reachLocalMachine } from './reach-local-machine'
import { LOCAL_CONNECTION_KEY, type SharedConnections } from './shared-connections'

/**
 * Lets the next window begin on this computer, in a new terminal. Every tab stays open, but a view or a machine whose
 * page fails again and again must not keep its user from all others.
 */
export async function beginElsewhere(
  connector: MachineConnector,
  connections: SharedConnections,
  identities: ClientIdentityStore,
  preferences: AppPreferenceStore,
): Promise<void> {
  // The monitor would show what other machines tell in the same page.
  preferences.change({ lastActiveConnectionId: null, liveAgentMonitorEnabled: false })
  await connector.connect(LOCAL_CONNECTION_KEY, () => reachLocalMachine(identities, false))
  const client = connections.get(LOCAL_CONNECTION_KEY)?.client
  const tab = await client?.createTemporaryTab()
  if (tab) await client?.setActiveView(null, tab.id, tab.panes[0]!.id)
}
