/*
 * Wires the agent monitor together: the runtime follows the machines, the controller receives what
 * it publishes, and preferences, connection events and the list of saved machines feed both or one
 * of them. Callbacks are registered first, then the stored preferences are applied, then the
 * machines are named. Requests from main windows and from the monitor's own page come in through
 * the returned handlers. The local functions below are hoisted, so they can be handed over before
 * the line that declares them.
 */
import { parseAgentNames } from '../../../domain/agents/agent-names'
import type {
  agentMonitorChannels,
  agentMonitorFeedChannels,
} from '../../../domain/channels/agent-monitor-channels'
import { versions } from '../../../generated/versions'
import type { ClientIdentityStore } from '../../../infrastructure/client-identity'
import { i18n, t } from '../../../locales/i18n'
import type { AppWindow } from '../../../shell/app-window'
import type { RequestHandlers } from '../../hub/answer-requests'
import type { MachineConnector } from '../../machines/machine-connector'
import { reachLocalMachine } from '../../machines/reach-local-machine'
import { reachRemoteMachine } from '../../machines/reach-remote-machine'
import type { SavedMachines } from '../../machines/saved-machines'
import { savedMachinesChanged } from '../../machines/server-requests'
import {
  connectionKeyOf,
  LOCAL_CONNECTION_KEY,
  type SharedConnections,
} from '../../machines/shared-connections'
import { broadcastAppPreferences, preferencesStored } from '../../preferences/apply-preferences'
import type { AppPreferenceStore } from '../../preferences/preference-store'
import { AgentMonitorController, type KnownMachine } from './agent-monitor-controller'
import { AgentMonitorRuntime, type MonitoredMachine } from './agent-monitor-runtime'
import { validateAgentMonitorState } from './agent-monitor-state'
import { showMonitoredAgentAlarm } from './monitored-agent-alarm'

interface AgentMonitor {
  registerMainWindow(window: AppWindow): void
  /** What main windows tell it. */
  feedRequests: RequestHandlers<typeof agentMonitorFeedChannels>
  /** What its own page asks for. */
  requests: RequestHandlers<typeof agentMonitorChannels>
}

/** The Live Agent Monitor. As long as it is off, it connects to nothing and opens nothing. */
export function startAgentMonitor(
  boundsPath: string,
  preferences: AppPreferenceStore,
  connections: SharedConnections,
  connector: MachineConnector,
  identities: ClientIdentityStore,
  savedMachines: SavedMachines,
): AgentMonitor {
  const controller = new AgentMonitorController(boundsPath, disableLiveAgentMonitor)
  const runtime = new AgentMonitorRuntime({
    ensureConnection,
    publish: machine => controller.publishMachine(machine),
    notify: (machineName, item, agent) => {
      // Reads at the time of the call, so an alarm follows the preferences as they are then and
      // not as they were at the start.
      const read = () => preferences.read()
      // Bound because the alarm calls it later as a plain function, which would lose the
      // controller as its this.
      const open = controller.activateTarget.bind(controller)
      // An alarm that could not be shown has nobody to be told.
      showMonitoredAgentAlarm(connections, read, open, { machineName, item, agent }).catch(() => {})
    },
  })

  preferencesStored(record => {
    controller.setPreferences(record)
    runtime.setPreferences(record)
  })
  connections.onEvent(({ machineId, event }) => {
    // Other kinds of events are ignored here.
    if (event.kind === 'stateChanged') runtime.handleStateChanged(machineId)
    if (event.kind === 'disconnected') runtime.handleDisconnected(machineId)
  })
  // The callback above is for records stored from now on, so the present one is applied by hand,
  // in the same order: controller, then runtime.
  const stored = preferences.read()
  controller.setPreferences(stored)
  runtime.setPreferences(stored)
  refreshAgentMonitorMachines()
  savedMachinesChanged(refreshAgentMonitorMachines)
  // The name of the local machine is a translated text, so a new language needs the names again.
  i18n.on('languageChanged', refreshAgentMonitorMachines)

  function disableLiveAgentMonitor(): void {
    // Spreads the record as it is now, so no other preference is changed.
    void broadcastAppPreferences(preferences.write({ ...preferences.read(), liveAgentMonitorEnabled: false }))
  }

  /** Names the machines, and chooses none that has been forgotten. */
  function refreshAgentMonitorMachines(): void {
    const saved = savedMachineNames()
    // The local machine is always known, even if the saved ones cannot be read.
    const machines = [{ id: LOCAL_CONNECTION_KEY, name: t('common.labels.thisMac') }, ...(saved ?? [])]
    controller.setKnownMachines(machines)
    runtime.setKnownMachines(machines)
    const record = preferences.read()
    // With three chosen machines of which one was forgotten, two ids remain; 2 differs from 3, so
    // the shorter list is stored.
    const known = record.liveAgentMonitorMachineIds.filter(id => machines.some(machine => machine.id === id))
    // Without a readable list every remote machine would look forgotten and the user's choice
    // would be wiped, so nothing is written then. A filter can only shorten, so equal lengths mean
    // that nothing was dropped and no write is needed.
    if (!saved || known.length === record.liveAgentMonitorMachineIds.length) return
    void broadcastAppPreferences(preferences.write({ ...record, liveAgentMonitorMachineIds: known }))
  }

  /** A damaged list is shown by the windows, which read it, too. */
  function savedMachineNames(): KnownMachine[] | undefined {
    try {
      return savedMachines.profiles
        .list()
        .map(({ connectionId, displayName }) => ({ id: connectionId, name: displayName }))
    } catch {
      // Differs from an empty list, which is a real answer and does clear forgotten machines from
      // the preferences.
      return undefined
    }
  }

  // Gives the client of a machine and connects first if there is no connection yet. It rejects if
  // either side needs an update, so the runtime never gets a client for such a service.
  async function ensureConnection(machineId: string): Promise<MonitoredMachine> {
    const key = connectionKeyOf(machineId)
    const isLocal = key === LOCAL_CONNECTION_KEY
    if (!connections.get(key)) {
      // Only the way to reach the machine is chosen here; an existing connection, perhaps one that
      // a window uses, is taken as it is.
      const result = await connector.connect(key, () =>
        isLocal
          ? reachLocalMachine(identities, false)
          : reachRemoteMachine(savedMachines, identities, machineId, false),
      )
      if ('clientUpdateRequired' in result) {
        const { desktop } = versions.products
        throw new Error(
          `Quillfen Terminal ${desktop} cannot monitor service ${result.serverVersion}; update the client first.`,
        )
      }
      if ('updateRequired' in result) {
        throw new Error(
          isLocal
            ? 'The local service must be updated before it can be monitored.'
            : 'The remote service must be updated before it can be monitored.',
        )
      }
    }
    // Looked up again, since the connection was made during the wait and may already be gone.
    const connection = connections.get(key)
    if (!connection) throw new Error('Machine connection is unavailable.')
    return connection.client
  }

  return {
    registerMainWindow: window => controller.registerMainWindow(window),
    feedRequests: {
      // The window is taken from the asker and not from the message. Validation throws before the
      // controller sees anything.
      publishAgentMonitorState: ({ windowId }, machine) =>
        controller.publish(windowId, validateAgentMonitorState(machine)),
      setAgentMonitorNames: (_from, names) => runtime.setAgentNames(parseAgentNames(names)),
    },
    requests: {
      getState: () => controller.getState(),
      activateAgent: (_from, machineId, agentId) => controller.activateAgent(machineId, agentId),
      disable: disableLiveAgentMonitor,
    },
  }
}
