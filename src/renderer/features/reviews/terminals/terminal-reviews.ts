/*
 * Keeps the connections between agents and the terminals they opened for review. Service events
 * add connections and clear disconnected panes, while each current snapshot runs a repair that
 * finds connections whose agent is no longer live. Only the connections go to storage; the other
 * two lists start empty. Connections of several machines share the one store, so code that judges
 * them by the snapshot must first pick those of the shown machine.
 */
import { asOne } from '../../../../domain/as-one'
import {
  readTerminalReviewConnections,
  type TerminalReviewConnection,
} from '../../../../domain/reviews/terminal-review'
import type { ServiceEvent, TerminalReviewRequest } from '../../../../domain/service/service-event'
import type { ServiceSnapshot } from '../../../../domain/workspaces/snapshot'
import {
  findPaneInSnapshot,
  hasLiveAgent,
  isPaneRunning,
} from '../../../../domain/workspaces/snapshot-lookups'
import { subscribeServiceEvent } from '../../../model/events/service-events'
import { featureStore } from '../../../model/state/feature-store'
import { keepInStorage } from '../../../model/state/keep-in-storage'
import { isSnapshotCurrent, machineId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'

/** Of one machine, and so much of the storage that all of them share. */
const MOST_CONNECTIONS = 200
/**
 * Counted in characters of the connections' JSON, not in bytes.
 */
const LONGEST_STORED = 1_000_000

interface TerminalReviews {
  connections: readonly TerminalReviewConnection[]
  /** The connections whose agents have gone, each of which has been told of once. */
  abandonedIds: readonly string[]
  /** The terminals that say so. */
  disconnectedPaneIds: readonly string[]
}

export const terminalReviews = featureStore<TerminalReviews>(() => ({
  connections: [],
  abandonedIds: [],
  disconnectedPaneIds: [],
}))

/** Follows the terminals that agents open for the user to look at. */
export function keepTerminalReviews(): () => void {
  return asOne(
    keepInStorage(
      terminalReviews,
      'connections',
      'quilfen.terminal-review-connections.v1',
      readTerminalReviewConnections,
    ),
    subscribeServiceEvent(follow),
    shell.subscribe(
      state => (isSnapshotCurrent(state) ? state.snapshot : null),
      snapshot => snapshot && repair(snapshot),
    ),
  )
}

/**
 * An id that is not in the store leaves the connections as they were, so a caller may come late,
 * after the connection was removed.
 */
export function changeTerminalReview(id: string, change: Partial<TerminalReviewConnection>): void {
  terminalReviews.setState(({ connections }) => ({
    connections: connections.map(connection =>
      connection.id === id ? { ...connection, ...change } : connection,
    ),
  }))
}

/** The agent no longer looks at that terminal, which says so as long as it runs. */
export function disconnectTerminalReview(id: string): void {
  const { connections, disconnectedPaneIds } = terminalReviews.getState()
  const paneId = connections.find(connection => connection.id === id)?.reviewPaneId
  // Both lists change in one step, so no subscriber sees the connection gone while its pane is not
  // yet marked. The set keeps a pane from being listed twice.
  terminalReviews.setState({
    connections: connections.filter(connection => connection.id !== id),
    disconnectedPaneIds:
      paneId && isPaneRunning(shell.getState().snapshot, paneId)
        ? [...new Set([...disconnectedPaneIds, paneId])]
        : disconnectedPaneIds,
  })
}

function follow(event: ServiceEvent): void {
  if (event.kind === 'terminalReviewRequested') connect(event)
  if (event.kind !== 'terminalExited' && event.kind !== 'terminalTaskCompleted') return
  // The terminal has ended or finished its task, so its pane no longer needs the mark. The store
  // is written only if the pane was listed, which spares subscribers needless updates.
  const { disconnectedPaneIds } = terminalReviews.getState()
  const others = disconnectedPaneIds.filter(paneId => paneId !== event.paneId)
  if (others.length < disconnectedPaneIds.length) terminalReviews.setState({ disconnectedPaneIds: others })
}

function connect(request: TerminalReviewRequest): void {
  const state = shell.getState()
  const { workspaceId, ownerSessionTabId, ownerPaneId, reviewSessionTabId, reviewPaneId } = request
  const agent = findPaneInSnapshot(state.snapshot, ownerPaneId)?.pane.agent
  // Without an agent in the owner pane there is nobody to connect the terminal to.
  if (!agent) return
  const connection: TerminalReviewConnection = {
    id: crypto.randomUUID(),
    machineId: machineId(state),
    workspaceId,
    ownerSessionTabId,
    ownerPaneId,
    ownerAgentId: agent.id,
    reviewSessionTabId,
    reviewPaneId,
    initialExecutable: request.initialExecutable,
    initialArguments: request.initialArguments,
    initialShellScript: request.initialShellScript,
  }
  // A pane has one connection per machine: a new request for the same pane replaces the earlier
  // one and counts as the newest. The limits apply to this machine's connections only, and those
  // of other machines pass through untouched.
  terminalReviews.setState(({ connections }) => {
    const isHere = (other: TerminalReviewConnection) => other.machineId === connection.machineId
    const here = connections.filter(other => isHere(other) && other.reviewPaneId !== reviewPaneId)
    return {
      connections: [...connections.filter(other => !isHere(other)), ...newestOf([...here, connection])],
    }
  })
}

/**
 * Expects the oldest first and returns the newest that fit, in the same order.
 */
function newestOf(connections: readonly TerminalReviewConnection[]): TerminalReviewConnection[] {
  let room = LONGEST_STORED
  // Room that has gone below zero stays there, so the first connection that does not fit also
  // shuts out all older ones, even small ones. With lengths of 300,000, 500,000 and 600,000 from
  // oldest to newest, the room goes to 400,000, then -100,000, then -400,000, and only the newest
  // stays.
  const hasRoom = (connection: TerminalReviewConnection) => {
    room -= JSON.stringify(connection).length
    return room >= 0
  }
  return connections.slice(-MOST_CONNECTIONS).toReversed().filter(hasRoom).toReversed()
}

function repair(snapshot: ServiceSnapshot): void {
  const { connections, abandonedIds, disconnectedPaneIds } = terminalReviews.getState()
  if (connections.length === 0 && disconnectedPaneIds.length === 0) return
  const machine = machineId(shell.getState())
  const abandoned = connections.filter(
    ({ machineId, ownerPaneId, ownerAgentId }) =>
      machineId === machine && !hasLiveAgent(snapshot, ownerPaneId, ownerAgentId),
  )
  // Only connections that were not abandoned at the last repair mark their pane. A mark that
  // follow has cleared therefore does not return with the next snapshot.
  const told = abandoned
    .filter(({ id }) => !abandonedIds.includes(id))
    .map(({ reviewPaneId }) => reviewPaneId)
  // A connection is removed only when the owner pane is still in the snapshot and has exited. If
  // the pane is missing altogether, the connection stays, though it counts as abandoned.
  const ended = abandoned.filter(({ ownerPaneId }) => findPaneInSnapshot(snapshot, ownerPaneId)?.pane.exited)
  const disconnected = [...new Set([...disconnectedPaneIds, ...told])]
  // The abandoned ids are built anew each time, so an agent that is live again drops off the list.
  // Panes that no longer run lose their mark here, even if no exit event came.
  terminalReviews.setState({
    connections: ended.length > 0 ? connections.filter(other => !ended.includes(other)) : connections,
    abandonedIds: abandoned.map(({ id }) => id),
    disconnectedPaneIds: disconnected.filter(paneId => isPaneRunning(snapshot, paneId)),
  })
}
