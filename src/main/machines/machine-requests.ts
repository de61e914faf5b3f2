/*
 * Answers a window's requests about the machine it is connected to. The two connect requests give
 * the connector a key and a function that reaches the machine. The others look up the asker's
 * connection and pass the request to its client, so they depend on an earlier connect. Values from
 * the window are checked or narrowed here before they go further.
 */
import type { machineChannels } from '../../domain/channels/machine-channels'
import { SCROLLBACK_LINES } from '../../domain/machines/service-settings'
import { isWholeNumber } from '../../domain/whole-number'
import type { ClientIdentityStore } from '../../infrastructure/client-identity'
import type { Asker, RequestHandlers } from '../hub/answer-requests'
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
  const clientOf = (from: Asker) => connections.require(from).client

  return {
    connectLocal: ({ window }, installUpdate) => {
      // Only a literal true counts as consent. A missing argument, 1 or 'true' means that nothing
      // may be installed.
      const installAllowed = installUpdate === true
      const reach = () => reachLocalMachine(identities, installAllowed)
      return connector.connectWindow(window, LOCAL_CONNECTION_KEY, reach, installAllowed)
    },
    connectRemote: ({ window }, profileId, installUpdate) => {
      const id = requireId(profileId, 'profileId')
      const installAllowed = installUpdate === true
      const reach = () => reachRemoteMachine(saved, identities, id, installAllowed)
      return connector.connectWindow(window, remoteConnectionKey(id), reach, installAllowed)
    },
    getSnapshot: from => clientOf(from).getSnapshot(),
    getSystemMetrics: from => clientOf(from).getSystemMetrics(),
    getSystemDetails: from => clientOf(from).getSystemDetails(),
    getServiceSettings: from => clientOf(from).getServiceSettings(),
    replaceServiceSettings: (from, settings, serviceId) => {
      const { shellPath, scrollbackLines, retainSessionsAfterLastDetach, version } = requireObject(settings)
      // '/bin/sh' passes, while 'sh' and an empty text are refused. Whether the file exists is not
      // looked up here.
      if (typeof shellPath !== 'string' || !shellPath.startsWith('/')) throw new Error('Invalid shell path.')
      if (!isWholeNumber(scrollbackLines, SCROLLBACK_LINES.least, SCROLLBACK_LINES.most)) {
        throw new Error('Invalid scrollback line count.')
      }
      const { client, identity } = connections.require(from)
      // A window may have moved to another machine since its settings were read. Without this
      // comparison, one machine's shell path would be written to another.
      if (serviceId !== identity.serviceId) throw new Error('These settings belong to another Machine.')
      // Built from four named fields, so further properties of the request are dropped. For
      // retaining sessions, anything but true becomes false.
      return client.replaceServiceSettings({
        version: requireIntegerString(version, 'settingsVersion'),
        shellPath,
        scrollbackLines,
        retainSessionsAfterLastDetach: retainSessionsAfterLastDetach === true,
      })
    },
  }
}
