/*
 * Checks what is left of a remembered place once its pane, view or workspace is gone. Each case
 * states only the fields that differ from what was remembered.
 */
import { expect, test } from 'vitest'
import { type FocusTarget, resolveFocusTarget } from './focus-target'
import type { ServiceSnapshot } from './snapshot'
import type { ViewRef } from './view-history'

const snapshot = {
  temporaryTabs: [],
  workspaces: [{ id: 'w', sessionTabs: [{ id: 't', panes: [{ id: 'p1' }, { id: 'p2' }] }] }],
} as unknown as ServiceSnapshot

/**
 * "/a" is open as a document but not as a diff, so the closed diff below shows that the two sets
 * are asked separately.
 */
const openViews = {
  browserIds: new Set(['page']),
  documentPaths: new Set(['/a']),
  diffPaths: new Set<string>(),
}

const terminal = (sessionTabId: string, paneId: string) => ({ workspaceId: 'w', sessionTabId, paneId })
const session: ViewRef = { kind: 'session', id: 't' }
const page: ViewRef = { kind: 'browser', id: 'page' }

/**
 * An empty object means that the target comes back unchanged, null that nothing is left to return
 * to. The table calls `target` while the module loads, which works because a function declaration
 * is hoisted; as a const further down it would throw.
 */
const cases: [name: string, target: FocusTarget, resolved: Partial<FocusTarget> | null][] = [
  ['an open document', target(terminal('t', 'p2'), { kind: 'document', path: '/a' }), {}],
  ['a closed document', target(terminal('t', 'p2'), { kind: 'document', path: '/b' }), { view: session }],
  ['a closed pane', target(terminal('t', 'gone'), session), { terminal: terminal('t', 'p1') }],
  ['an open page without its terminal', target(terminal('gone', 'p1'), page), { terminal: null }],
  ['a closed diff without a terminal', target(null, { kind: 'diff', path: '/a' }), null],
  ['a deleted workspace', { ...target(null, page), workspaceId: 'gone' }, null],
]

for (const [name, remembered, resolved] of cases) {
  test(`returning to ${name}`, () => {
    expect(resolveFocusTarget(snapshot, remembered, openViews)).toEqual(
      resolved && { ...remembered, ...resolved },
    )
  })
}

function target(terminal: FocusTarget['terminal'], view: ViewRef): FocusTarget {
  return { workspaceId: 'w', terminal, view }
}
