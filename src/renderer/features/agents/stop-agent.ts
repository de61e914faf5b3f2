import { findPaneInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { typeIntoPane } from '../../model/leases/tab-control'
import { shell } from '../../model/state/shell-store'

const ESCAPE = '\x1b'

/** Interrupts a busy agent as its user would, by a key in its terminal. */
export async function stopAgent(paneId: string): Promise<void> {
  const tab = findPaneInSnapshot(shell.getState().snapshot, paneId)?.tab
  if (!tab) throw new Error('The agent terminal is no longer available.')
  await typeIntoPane(tab.id, paneId, ESCAPE)
}
