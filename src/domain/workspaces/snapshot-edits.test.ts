import { expect, test } from 'vitest'
import type { ServiceSnapshot, SessionTab } from './snapshot'
import { removeSessionTab, reorderWorkspaceInSnapshot, upsertSessionTab } from './snapshot-edits'

const snapshot = {
  temporaryTabs: [tab('x'), tab('y')],
  workspaces: [
    { id: 'w1', sessionTabs: [tab('a', 'w1'), tab('b', 'w1')] },
    { id: 'w2', sessionTabs: [tab('c', 'w2')] },
  ],
} as ServiceSnapshot

test.each([
  ['a new tab', tab('d', 'w2'), 'x y | a b | c d'],
  ['a known tab', tab('a', 'w1'), 'x y | a b | c'],
  ['a tab from another workspace', tab('a', 'w2'), 'x y | b | c a'],
  ['a known temporary tab', tab('x'), 'x y | a b | c'],
  ['a new temporary tab', tab('z'), 'x y z | a b | c'],
])('%s takes its place', (_, added, expected) => {
  const edited = upsertSessionTab(snapshot, added)
  expect(tabIds(edited)).toBe(expected)
  expect([
    ...edited.temporaryTabs,
    ...edited.workspaces.flatMap(workspace => workspace.sessionTabs),
  ]).toContain(added)
})

test('a removed tab leaves the other workspaces as they are', () => {
  const edited = removeSessionTab(snapshot, 'a')
  expect(tabIds(edited)).toBe('x y | b | c')
  expect(edited.workspaces[1]).toBe(snapshot.workspaces[1])
  expect(removeSessionTab(snapshot, 'unknown')).toBe(snapshot)
})

test('a workspace moves beside another, or nothing changes', () => {
  expect(tabIds(reorderWorkspaceInSnapshot(snapshot, 'w2', 'w1', true))).toBe('x y | c | a b')
  expect(reorderWorkspaceInSnapshot(snapshot, 'w2', 'w1', false)).toBe(snapshot)
  expect(reorderWorkspaceInSnapshot(snapshot, 'w1', 'w1', true)).toBe(snapshot)
  expect(reorderWorkspaceInSnapshot(snapshot, 'w1', 'unknown', true)).toBe(snapshot)
})

function tabIds({ temporaryTabs, workspaces }: ServiceSnapshot): string {
  return [temporaryTabs, ...workspaces.map(workspace => workspace.sessionTabs)]
    .map(tabs => tabs.map(({ id }) => id).join(' '))
    .join(' | ')
}

function tab(id: string, workspaceId = ''): SessionTab {
  return { id, workspaceId } as SessionTab
}
