/*
 * Checks which detach and merge requests a workbench move sends, and in which order. Each entry of
 * `cases` becomes one test that runs `syncSessionTabsForWorkbenchMove` against `SessionTabs`, a
 * fake service kept in memory. The fake writes each request down as a short text and replaces its
 * `tabs`, so that the next read gives the state after that request. A separate test closes the
 * terminal between detaching and merging.
 */
import { expect, test } from 'vitest'
import type { DetachPaneInput, MergeSessionTabInput } from '../../../domain/channels/workspace-channels'
import type { WorkbenchPlacement } from '../../../domain/workbench/split-tree'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { type SessionTabRequests, syncSessionTabsForWorkbenchMove } from './session-tab-moves'

interface Case {
  name: string
  /** The panes of each session tab. */
  tabs: Record<string, string[]>
  moving: string[]
  target: string[]
  /** Whether a single leaf moves, not a whole group. */
  alone?: boolean
  placement?: WorkbenchPlacement
  requests: string[]
}

const cases: Case[] = [
  {
    name: 'a terminal out of a tab with others, beside another tab',
    tabs: { a: ['A1', 'A2'], b: ['B'] },
    moving: ['A2'],
    target: ['B', 'document:d'],
    alone: true,
    requests: ['detach A2 after a', 'merge new into b RIGHT last'],
  },
  {
    name: 'the only terminal of a tab',
    tabs: { a: ['A'], b: ['B'] },
    moving: ['A'],
    target: ['B'],
    alone: true,
    placement: 'UP',
    requests: ['merge a into b DOWN first'],
  },
  {
    name: 'a whole group with its documents',
    tabs: { a: ['A1', 'A2'], b: ['B'] },
    moving: ['document:d', 'A1', 'A2'],
    target: ['B'],
    placement: 'LEFT',
    requests: ['merge a into b RIGHT first'],
  },
  {
    name: 'a terminal into a group without terminals',
    tabs: { a: ['A1', 'A2'] },
    moving: ['A1'],
    target: ['page'],
    alone: true,
    requests: ['detach A1 after a'],
  },
  {
    name: 'a browser page',
    tabs: { a: ['A'] },
    moving: ['page'],
    target: ['A'],
    alone: true,
    requests: [],
  },
]

for (const { name, tabs, moving, target, alone, placement = 'RIGHT', requests } of cases) {
  test(`moving ${name} asks for ${requests.join(', then ') || 'nothing'}`, async () => {
    const service = new SessionTabs(tabs)
    const given = service.tabs
    // `leafId` is left out for a whole group, since its presence is what allows a detach. With
    // `moving` = ['document:d', 'A1', 'A2'] tab a has two panes, yet it is merged as a whole.
    const move = { movingIds: moving, targetIds: target, placement, ...(alone && { leafId: moving[0]! }) }
    const result = await syncSessionTabsForWorkbenchMove(given, move, service)
    expect(service.requests).toEqual(requests)
    // Compared by identity: the answer must be the array of the last read, or the given one when
    // no request was sent.
    expect(result).toBe(service.tabs)
  })
}

test('a terminal that ends during the move fails it', async () => {
  const service = new SessionTabs({ a: ['A1', 'A2'], b: ['B'] })
  // Runs after the tab `new` was added, so the next read finds that tab without panes, and no tab
  // holds A2 any more.
  service.afterDetaching = () => service.close('A2')
  const move = { movingIds: ['A2'], targetIds: ['B'], leafId: 'A2', placement: 'RIGHT' } as const
  await expect(syncSessionTabsForWorkbenchMove(service.tabs, move, service)).rejects.toThrow(
    'The moved terminal was closed during the move.',
  )
})

class SessionTabs implements SessionTabRequests {
  requests: string[] = []
  afterDetaching = () => {}
  /**
   * Replaced with a new array on each change, not altered in place, so the array a test passed in
   * keeps its old state.
   */
  tabs: SessionTab[]

  constructor(tabs: Record<string, string[]>) {
    this.tabs = Object.entries(tabs).map(([id, paneIds]) => sessionTab(id, paneIds))
  }

  async detachPaneToTab({ paneId, targetSessionTabId }: DetachPaneInput): Promise<void> {
    this.requests.push(`detach ${paneId} after ${targetSessionTabId}`)
    this.close(paneId)
    this.tabs = [...this.tabs, sessionTab('new', [paneId])]
    this.afterDetaching()
  }

  async mergeSessionTab(input: MergeSessionTabInput): Promise<void> {
    const { sourceSessionTabId, targetNodeId, axis, before } = input
    // A merge names its target by root node, so the tab is looked up by the root id that
    // `sessionTab` gave it: `root-b` leads to b.
    const target = this.tabs.find(tab => tab.root?.id === targetNodeId)!
    this.requests.push(`merge ${sourceSessionTabId} into ${target.id} ${axis} ${before ? 'first' : 'last'}`)
    this.tabs = this.tabs.filter(tab => tab.id !== sourceSessionTabId)
  }

  async readTabs(): Promise<SessionTab[]> {
    return this.tabs
  }

  close(paneId: string): void {
    this.tabs = this.tabs.map(tab => ({ ...tab, panes: tab.panes.filter(pane => pane.id !== paneId) }))
  }
}

function sessionTab(id: string, paneIds: string[]): SessionTab {
  const panes = paneIds.map(paneId => ({ id: paneId }))
  return { id, layoutVersion: '1', root: { id: `root-${id}`, paneId: paneIds[0] }, panes } as SessionTab
}
