import { shareReads } from '../../../domain/share-reads'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { shell } from './shell-store'

/**
 * Brings the page's snapshot up to date. The answer is never older than the call: callers that ask while a read
 * runs share the next one.
 */
export function refreshSnapshot(): Promise<ServiceSnapshot> {
  const { serviceIdentity } = shell.getState()
  // A machine that does not answer must not hold up the next one.
  if (serviceIdentity !== reads.connection) {
    reads = { connection: serviceIdentity, share: shareReads(readSnapshot) }
  }
  return reads.share()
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

let reads = { connection: shell.getState().serviceIdentity, share: shareReads(readSnapshot) }

async function readSnapshot(): Promise<ServiceSnapshot> {
  const { snapshot: shown } = shell.getState()
  const snapshot = await quilfen.getSnapshot()
  // What was changed or connected meanwhile may be missing in this answer.
  if (shell.getState().snapshot !== shown) return readSnapshot()
  shell.setState({ snapshot })
  return snapshot
}
