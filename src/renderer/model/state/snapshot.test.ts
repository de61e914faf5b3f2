/*
 * Drives refreshSnapshot and applySnapshotChange against a stubbed service and checks what callers
 * receive and what the store shows. Each getSnapshot call leaves an open entry in `reads`, so a
 * test decides when and how every read ends. The store is reset before each test, but the sharing
 * of reads lives in its module and carries over from one test to the next.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { ServiceIdentity } from '../../../domain/machines/connecting'
import type { ServiceSnapshot, SessionTab } from '../../../domain/workspaces/snapshot'
import { upsertSessionTab } from '../../../domain/workspaces/snapshot-edits'
import { keepSelectionValid } from '../selection/keep-selection-valid'
import { initialShellState } from './shell-state'
import { shell } from './shell-store'
import { applySnapshotChange, refreshSnapshot } from './snapshot'

const tab = (id: string) => ({ id, workspaceId: '', panes: [{ id: `${id}1` }] }) as SessionTab
const holding = (...tabs: string[]) =>
  ({ workspaces: [], temporaryTabs: tabs.map(tab), activeView: null }) as unknown as ServiceSnapshot

/** The reads under way, to be answered by the test. */
let reads: { resolve(snapshot: ServiceSnapshot): void; reject(failure: Error): void }[] = []

beforeEach(() => {
  reads = []
  // `true` replaces the state instead of merging, so no field set by an earlier test survives.
  shell.setState(initialShellState(), true)
  const getSnapshot = () => new Promise((resolve, reject) => reads.push({ resolve, reject }))
  vi.stubGlobal('quilfen', { getSnapshot })
})
/**
 * A timer fires after the promise steps already queued, which gives a follow-up read time to start
 * before `reads[1]` is used.
 */
const settled = () => new Promise(resolve => setTimeout(resolve))

test('all who ask during a read share the next one, whose answer is shown', async () => {
  const first = refreshSnapshot()
  const others = Array.from({ length: 50 }, refreshSnapshot)
  reads[0]!.resolve(holding('old'))
  await first
  await settled()
  // 51 calls lead to two reads: the first caller's, and one for the 50 that came while it ran.
  expect(reads).toHaveLength(2)

  reads[1]!.resolve(holding('new'))
  expect(new Set(await Promise.all(others)).size).toBe(1)
  expect(shell.getState().snapshot).toEqual(holding('new'))
})

test('a workspace that has not changed stays the same object, for which nothing is drawn again', async () => {
  const workspaces = (...labels: string[]) =>
    ({ workspaces: labels.map(label => ({ label })) }) as unknown as ServiceSnapshot
  const shown = workspaces('a', 'b')
  shell.setState({ snapshot: shown })
  const refreshed = refreshSnapshot()
  reads[0]!.resolve(workspaces('new', 'b', 'a'))
  const [first, ...others] = (await refreshed).workspaces
  expect(first).toEqual({ label: 'new' })
  // indexOf compares by identity, so an equal copy would give -1. Here b and a are found at 1 and
  // 0 although the answer has them in another order.
  expect(others.map(workspace => shown.workspaces.indexOf(workspace))).toEqual([1, 0])
})

test('a failed read fails for its callers only', async () => {
  const failing = refreshSnapshot()
  const next = refreshSnapshot()
  reads[0]!.reject(new Error('lost'))
  await expect(failing).rejects.toThrow('lost')
  await settled()
  reads[1]!.resolve(holding('a'))
  await next
})

test('an answer that may be older than a change of the page takes nothing back', async () => {
  const stopKeeping = keepSelectionValid()
  shell.setState({ snapshot: holding('a') })
  const refreshed = refreshSnapshot()
  applySnapshotChange(snapshot => upsertSessionTab(snapshot, tab('b')))
  shell.setState({ selectedSessionTabId: 'b', selectedPaneId: 'b1' })

  // This read began before b was added, so its answer is dropped and a second read starts. Shown,
  // it would remove b and the selection with it.
  reads[0]!.resolve(holding('a'))
  await settled()
  expect(shell.getState().selectedPaneId).toBe('b1')
  reads[1]!.resolve(holding('a', 'b'))
  await refreshed
  expect(shell.getState().selectedPaneId).toBe('b1')

  // With b really gone the selection does move, which proves that the keeper was running during
  // the checks above.
  shell.setState({ snapshot: holding('a') })
  expect(shell.getState().selectedPaneId).toBe('a1')
  stopKeeping()
})

test('a machine that does not answer does not hold up the next one', () => {
  void refreshSnapshot()
  // The new object differs by identity from the one held, so the second call gets a sharing of its
  // own and reads at once.
  shell.setState({ serviceIdentity: {} as ServiceIdentity })
  void refreshSnapshot()
  expect(reads).toHaveLength(2)
})

test('nobody is answered with the state of a machine to which the window has turned meanwhile', async () => {
  // Both reads succeed. The rejections come from the check after the wait, which finds another
  // activeConnectionId.
  const asked = Promise.allSettled([refreshSnapshot(), refreshSnapshot()])
  shell.setState({ activeConnectionId: 'another' })
  reads[0]!.resolve(holding('a'))
  await settled()
  reads[1]!.resolve(holding('b'))
  expect((await asked).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
})
