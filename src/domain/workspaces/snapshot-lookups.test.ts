import { expect, test } from 'vitest'
import type { Agent, AgentState } from '../agents/agent'
import type { Pane, ServiceSnapshot, SessionTab, SplitNode } from './snapshot'
import {
  findPaneInSnapshot,
  findTabInSnapshot,
  hasLiveAgent,
  liveWorkspaceAgents,
  splitTreeContains,
} from './snapshot-lookups'

function pane(id: string, agentState?: AgentState, exited = false): Pane {
  const agent = agentState ? ({ id, state: agentState } as Agent) : null
  return { id, title: '', rows: 24, columns: 80, exited, restorationIssue: '', cwd: '/', agent }
}

const root: SplitNode = {
  id: 'split',
  branch: {
    axis: 'RIGHT',
    ratio: 0.5,
    first: { id: 'leaf', paneId: 'plain' },
    second: { id: 'other', paneId: 'working' },
  },
}
const tab = {
  id: 'tab',
  panes: [
    pane('plain'),
    pane('working', 'WORKING'),
    pane('failed', 'FAILED'),
    pane('left', 'IDLE', true),
    pane('exited', 'EXITED'),
  ],
  root,
} as SessionTab
const temporaryTab = { id: 'temporary', panes: [pane('scratch')] } as SessionTab
const workspace = { id: 'workspace', label: '', rootPath: '/', sessionTabs: [tab] }
const snapshot = { workspaces: [workspace], temporaryTabs: [temporaryTab] } as unknown as ServiceSnapshot

test('panes and tabs are found with the workspace they belong to', () => {
  expect(findPaneInSnapshot(snapshot, 'working')).toEqual({ workspace, tab, pane: tab.panes[1] })
  expect(findPaneInSnapshot(snapshot, 'scratch')).toEqual({
    workspace: null,
    tab: temporaryTab,
    pane: temporaryTab.panes[0],
  })
  expect(findTabInSnapshot(snapshot, 'tab')).toEqual({ workspace, tab })
  expect(findTabInSnapshot(snapshot, 'gone')).toBeNull()
  expect(findPaneInSnapshot(null, 'working')).toBeNull()
})

test('a tree contains its branches, leaves and panes', () => {
  expect(['split', 'leaf', 'plain', 'gone'].map(id => splitTreeContains(root, id))).toEqual([
    true,
    true,
    true,
    false,
  ])
  expect(splitTreeContains(null, 'split')).toBe(false)
})

test.each([
  ['gone', false],
  ['plain', false],
  ['working', true],
  // Its last request has failed, and it waits for the next one.
  ['failed', true],
  ['left', false],
  ['exited', false],
])('the agent of pane %s still runs there: %s', (paneId, isLive) => {
  expect(hasLiveAgent(snapshot, paneId, paneId)).toBe(isLive)
})

test('an agent is live until it has exited', () => {
  expect(liveWorkspaceAgents(workspace).map(({ pane }) => pane.id)).toEqual(['working', 'failed', 'left'])
})
