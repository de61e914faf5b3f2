import type { machineChannels } from '../../domain/channels/machine-channels'
import { isWholeNumber } from '../../domain/whole-number'
import type { ClientIdentityStore } from '../../infrastructure/client-identity'
import type { Caller } from '../../shell/channel'
import type { RequestHandlers } from '../hub/answer-requests'
import { requireId, requireIntegerString, requireObject } from '../hub/validators'
import type { MachineConnector } from './machine-connector'
import { reachLocalMachine } from './reach-local-machine'
import { reachRemoteMachine } from './reach-remote-machine'
import type { SavedMachines } from './saved-machines'
import { LOCAL_CONNECTION_KEY, remoteConnectionKey, type SharedConnections } from './shared-connections'

export function machineRequests(
  connections: SharedConnections,
  connector: MachineConnector,
  identities: ClientIdentityStore,
  saved: SavedMachines,
): RequestHandlers<typeof machineChannels> {
  const clientOf = ({ page }: Caller) => connections.forWindow(page).client

  return {
    connectLocal: ({ window }, installUpdate) =>
      connector.connectWindow(window, LOCAL_CONNECTION_KEY, () =>
        reachLocalMachine(identities, installUpdate === true),
      ),
    connectRemote: ({ window }, profileId, installUpdate) => {
      const id = requireId(profileId, 'profileId')
      return connector.connectWindow(window, remoteConnectionKey(id), () =>
        reachRemoteMachine(saved, identities, id, installUpdate === true),
      )
    },
    getSnapshot: from => clientOf(from).getSnapshot(),
    getSystemMetrics: from => clientOf(from).getSystemMetrics(),
    getSystemDetails: from => clientOf(from).getSystemDetails(),
    getServiceSettings: from => clientOf(from).getServiceSettings(),
    replaceServiceSettings: (from, settings) => {
      const { shellPath, scrollbackLines, retainSessionsAfterLastDetach, version } = requireObject(settings)
      if (typeof shellPath !== 'string' || !shellPath.startsWith('/')) throw new Error('Invalid shell path.')
      if (!isWholeNumber(scrollbackLines, 100, 100_000)) throw new Error('Invalid scrollback line count.')
      return clientOf(from).replaceServiceSettings({
        version: requireIntegerString(version, 'settingsVersion'),
        shellPath,
        scrollbackLines,
        retainSessionsAfterLastDetach: retainSessionsAfterLastDetach === true,
      })
    },
  }
}
