import { shareReads } from '../../../domain/share-reads'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import type { ShellState } from './shell-state'
import { shell } from './shell-store'
import { refusalWhenLeft } from './still-shown'

/**
 * Brings the page's snapshot up to date. The answer is never older than the call: callers that ask while a read
 * runs share the next one. Nor is it of another machine: this rejects when the window has turned to one.
 */
export async function refreshSnapshot(): Promise<ServiceSnapshot> {
  const { serviceIdentity } = shell.getState()
  const refuseWhenLeft = refusalWhenLeft()
  // A machine that does not answer must not hold up the next one.
  if (serviceIdentity !== reads.connection) reads = readsOf(serviceIdentity)
  const snapshot = await reads.share()
  refuseWhenLeft()
  return snapshot
}

/** For when nobody waits. Whatever a failed read has missed comes with the next event. */
export function refreshInBackground(): void {
  refreshSnapshot().catch(() => {})
}

/** Shows a change at once. The next refresh replaces it with the service's truth. */
export function applySnapshotChange(
  change: (snapshot: ServiceSnapshot) => ServiceSnapshot,
): ServiceSnapshot | null {
  const { snapshot } = shell.getState()
  if (!snapshot) return null
  const changed = change(snapshot)
  shell.setState({ snapshot: changed })
  return changed
}

/** Closes something at the machine and in the page, which knows what to show next, before a refresh shows it gone. */
export function holdRefreshes(close: () => Promise<void>): Promise<void> {
  const { closing: earlier } = reads
  const closing = close()
  reads.closing = closing.then(
    () => earlier,
    () => earlier,
  )
  return closing
}

let reads = readsOf(shell.getState().serviceIdentity)

function readsOf(connection: ShellState['serviceIdentity']) {
  return { connection, share: shareReads(readSnapshot), closing: Promise.resolve() }
}

async function readSnapshot(): Promise<ServiceSnapshot> {
  const { snapshot: shown } = shell.getState()
  const answer = await quilfen.getSnapshot()
  await reads.closing
  // What was changed or connected meanwhile may be missing in this answer.
  if (shell.getState().snapshot !== shown) return readSnapshot()
  const snapshot = withKnownWorkspaces(answer, shown)
  shell.setState({ snapshot })
  return snapshot
}

/** Agents animate their titles, and each step brings a snapshot. Only the workspace where that happens is drawn again. */
function withKnownWorkspaces(snapshot: ServiceSnapshot, shown: ServiceSnapshot | null): ServiceSnapshot {
  const known = new Map(shown?.workspaces.map(workspace => [JSON.stringify(workspace), workspace]))
  const workspaces = snapshot.workspaces.map(workspace => known.get(JSON.stringify(workspace)) ?? workspace)
  return { ...snapshot, workspaces }
}
