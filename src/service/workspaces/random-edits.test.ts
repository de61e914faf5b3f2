/*
 * Lets two clients split, move, detach and merge at random, both working from the same snapshot,
 * and checks the layout after each round. Refusals of the expected kinds are counted, and an error
 * with another name fails the test. No edit closes a pane, so at the end the keeper must still
 * hold a live terminal for each pane seen along the way.
 */
import { expect, test } from 'vitest'
import { workbenchLeafIds } from '../../domain/workbench/split-tree'
import type { SessionTab, SplitNode } from '../../domain/workspaces/snapshot'
import { startTestService, type TestClient } from '../testing/test-service'

/**
 * Must not be 0, from which the generator would give nothing but zeros.
 */
const SEED = 1
const EDITS = 1000
const EXPECTED_REFUSALS = ['STALE_ENTITY_VERSION', 'ENTITY_NOT_FOUND', 'INVALID_ARGUMENT']

test('two clients rearrange panes at random', { timeout: 30_000 }, async () => {
  const service = await startTestService()
  const clients = await Promise.all(['first', 'second'].map(service.connect))
  const random = randomNumbers(SEED)
  const oneOf = <Item>(items: readonly Item[]) => items[random(items.length)]!
  const { id: workspaceId } = await clients[0]!.createWorkspace(service.home, 'Test')

  const edit = async (client: TestClient, tabs: SessionTab[], panesWanted: number) => {
    const tab = oneOf(tabs)
    const target = oneOf(tabs)
    const paneId = oneOf(tab.panes).id
    const axis = oneOf(['RIGHT', 'DOWN'] as const)
    const before = random(2) === 0
    const expectedLayoutVersion = tab.layoutVersion
    const panes = tabs.flatMap(({ panes }) => panes).length
    // With fewer than 12 panes both clients only split. After that the panes are just rearranged,
    // since their number cannot fall.
    if (panes < panesWanted) return client.splitPane(paneId, axis, expectedLayoutVersion)
    switch (random(3)) {
      case 0: {
        // Branches can be drawn as well as leaves, even the leaf of the pane that moves.
        const targetNodeId = oneOf(nodeIds(tab.root!))
        return client.movePane({ paneId, targetNodeId, axis, before, expectedLayoutVersion })
      }
      case 1:
        return client.detachPaneToTab({
          paneId,
          targetSessionTabId: target.id,
          before,
          expectedLayoutVersion,
        })
      default:
        // Source and target are drawn separately, so they can be the same tab.
        return client.mergeSessionTab({
          sourceSessionTabId: tab.id,
          targetNodeId: oneOf(nodeIds(target.root!)),
          axis,
          before,
          expectedSourceLayoutVersion: tab.layoutVersion,
          expectedTargetLayoutVersion: target.layoutVersion,
        })
    }
  }

  const tabsNow = async () => (await clients[0]!.getSnapshot()).workspaces[0]!.sessionTabs
  const leaves = new Map<string, string>()
  let refusals = 0
  // Each round makes two edits, which gives 500 rounds.
  for (let done = 0; done < EDITS; done += 2) {
    const tabs = await tabsNow()
    // Both edit what they saw, so one of them is often late.
    const results = await Promise.allSettled(clients.map(client => edit(client, tabs, 12)))
    for (const result of results) {
      if (result.status === 'fulfilled') continue
      expect(EXPECTED_REFUSALS).toContain(result.reason.name)
      refusals += 1
    }

    const after = await tabsNow()
    const shown = after.flatMap(tab => workbenchLeafIds(tab.root!))
    // A pane or leaf shown twice would make the set smaller than the list.
    expect(new Set(shown).size).toBe(shown.length)
    expect(after.flatMap(tab => tab.panes.map(({ id }) => id)).sort()).toEqual([...shown].sort())
    for (const tab of after) {
      expect(tab.workspaceId).toBe(workspaceId)
      for (const [paneId, leafId] of leavesOf(tab.root!)) {
        // A pane seen for the first time is compared with itself. From then on it must keep its
        // leaf id, so a move has to carry the leaf along and not make a new one.
        expect(leaves.get(paneId) ?? leafId).toBe(leafId)
        leaves.set(paneId, leafId)
      }
    }
  }
  // More than 50 of the 1000 edits must have been refused, or the clients hardly got in each
  // other's way.
  expect(refusals).toBeGreaterThan(EDITS / 20)
  const held = (await service.keeper()).held.filter(({ exitCode }) => exitCode === undefined)
  expect(held.map(({ paneId }) => paneId).sort()).toEqual([...leaves.keys()].sort())
})

function nodeIds(node: SplitNode): string[] {
  return node.branch ? [node.id, ...nodeIds(node.branch.first), ...nodeIds(node.branch.second)] : [node.id]
}

function leavesOf(node: SplitNode): [paneId: string, leafId: string][] {
  return node.branch
    ? [...leavesOf(node.branch.first), ...leavesOf(node.branch.second)]
    : [[node.paneId, node.id]]
}

/** The same numbers for the same seed, so that a failure can be repeated. */
function randomNumbers(seed: number): (below: number) => number {
  let state = seed
  return below => {
    // The product stays below 2^53, so the arithmetic is exact. Seed 1 gives 48271 first, for
    // which random(2) answers 1.
    state = (state * 48_271) % 2_147_483_647
    return state % below
  }
}
