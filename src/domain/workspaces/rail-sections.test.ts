import { expect, test } from 'vitest'
import type { AgentState } from '../agents/agent'
import {
  expandWorkspaceSection,
  isWorkspaceSectionCollapsed,
  readLeftRailSections,
  toggleWorkspaceSection,
  visibleRailAgents,
} from './rail-sections'
import type { Workspace } from './snapshot'

const untouched = { collapsedWorkspaceIds: [], expandedWorkspaceIds: [] }

test.each([
  [null, untouched],
  ['null', untouched],
  ['[1]', untouched],
  [
    '{"collapsedWorkspaceIds": ["a", 1], "expandedWorkspaceIds": 2}',
    { ...untouched, collapsedWorkspaceIds: ['a'] },
  ],
])('stored sections %s are read as %o', (text, sections) => {
  expect(readLeftRailSections(text)).toEqual(sections)
})

test('a workspace with running agents is open until the user folds it', () => {
  expect(isWorkspaceSectionCollapsed(untouched, 'a', true)).toBe(false)
  expect(isWorkspaceSectionCollapsed(untouched, 'a', false)).toBe(true)

  const folded = toggleWorkspaceSection('a', false)(expandWorkspaceSection('a')(untouched))
  expect(folded).toEqual({ ...untouched, collapsedWorkspaceIds: ['a'] })
  expect(isWorkspaceSectionCollapsed(folded, 'a', true)).toBe(true)
  expect(toggleWorkspaceSection('a', false)(folded)).toBe(folded)
})

test('folding a workspace takes its agents out of the numbering', () => {
  const workspaces = ['a', 'b'].map(id => workspace(id, ['WORKING', 'EXITED', 'IDLE']))
  const sections = toggleWorkspaceSection('a', false)(untouched)
  const shown = visibleRailAgents(workspaces, ({ id }, hasLiveAgents) =>
    isWorkspaceSectionCollapsed(sections, id, hasLiveAgents),
  )
  expect(shown.map(({ owner, agent }) => `${owner.id} ${agent.state}`)).toEqual(['b WORKING', 'b IDLE'])
})

function workspace(id: string, states: AgentState[]): Workspace {
  return { id, sessionTabs: [{ panes: states.map(state => ({ agent: { state } })) }] } as Workspace
}
