/*
 * Runs the closing of unrestorable panes against a small in-memory service that changes its layout
 * version with each close.
 */
import { expect, test } from 'vitest'
import type { ServiceSnapshot, SessionTab } from '../../../domain/workspaces/snapshot'
import { closeUnavailableTerminals, restorationIssuePanes } from './unavailable-terminals'

/** A service whose panes "lost", "running" and "spare" could not be restored. Each close makes a new layout. */
function service() {
  const panes = ['lost', 'running', 'spare', 'well'].map(id => ({
    id,
    restorationIssue: id === 'well' ? '' : 'missing',
  }))
  // The snapshot holds this very object and closePane changes it in place, so each fetch sees the
  // newest panes and version.
  const tab = { id: 'tab', name: '', layoutVersion: '1', panes } as SessionTab
  return {
    snapshot: { workspaces: [{ sessionTabs: [tab] }], temporaryTabs: [] } as unknown as ServiceSnapshot,
    prepareClosePane: async (paneId: string) => ({ processRunning: paneId === 'running', token: paneId }),
    closePane: async (paneId: string, layoutVersion: string, token: string) => {
      // Closing "lost" moves the version from 1 to 2. "spare" would fail here with the 1 read at
      // the start, which shows that the snapshot must be fetched anew for each pane.
      if (layoutVersion !== tab.layoutVersion || token !== paneId) throw new Error('layout version is stale')
      tab.panes = tab.panes.filter(({ id }) => id !== paneId)
      tab.layoutVersion = String(Number(layoutVersion) + 1)
      return tab
    },
  }
}

test('terminals beyond restoring are closed one by one, and one that runs after all stays open', async () => {
  const client = service()
  const paneIds = restorationIssuePanes(client.snapshot).map(({ id }) => id)
  expect(paneIds).toEqual(['lost', 'running', 'spare'])

  // "gone" is in no tab and has to be skipped without an error.
  await closeUnavailableTerminals(['gone', ...paneIds], client, async () => client.snapshot)
  expect(client.snapshot.workspaces[0]?.sessionTabs[0]?.panes.map(({ id }) => id)).toEqual([
    'running',
    'well',
  ])
})
