/*
 * Checks which workspace, tab and pane are in front, and whether the zoom lasts, after the user
 * acts or a new snapshot comes. Each test starts with pane a1 zoomed in tab a of workspace w, acts
 * on the shared shell, and compares the selection as one short text. Pane keeping runs throughout,
 * so that a changed snapshot or connection alone can move the selection.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { workbenchLeafIds } from '../../../domain/workbench/split-tree'
import { tree } from '../../../domain/workbench/testing/tree-notation'
import type { ServiceSnapshot, SessionTab } from '../../../domain/workspaces/snapshot'
import { keepPanes } from '../panes/keep-panes'
import { initialShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { show, zoomedPaneId } from './front-view'
import { focusPane, revealPane, selectTemporaryTab, selectWorkspace, toggleZoom } from './select-terminals'
import { showNextViewAfterClose } from './view-history'
import { selectWorkbenchGroup } from './workbench-groups'

/** Reads tabs such as `a: S(a1|a2)`. */
function tabs(workspaceId: string, ...texts: string[]): SessionTab[] {
  // 'a: S(a1|a2)' gives the tab a, whose panes a1 and a2 are read from the leaves of its tree.
  return texts.map(text => {
    const [id, layout] = text.split(': ') as [string, string]
    const root = tree(layout)
    return {
      id,
      workspaceId,
      root,
      panes: workbenchLeafIds(root).map(paneId => ({ id: paneId })),
    } as SessionTab
  })
}

/**
 * Workspace v and, unless told otherwise, the temporary tab t stay, so an empty list closes the
 * tabs of w alone.
 */
const snapshot = (w: SessionTab[], temporaryTabs = tabs('', 't: t1')) =>
  ({
    serviceId: 's',
    workspaces: [
      { id: 'w', sessionTabs: w },
      { id: 'v', sessionTabs: tabs('v', 'c: c1') },
    ],
    temporaryTabs,
    workbenchViewsJson: [],
  }) as unknown as ServiceSnapshot
const everything = snapshot(tabs('w', 'a: S(a1|a2)', 'b: b1'))

let stopKeeping: () => void
beforeEach(() => {
  // Control is never granted or refused here, so no answer can change the state in the middle of a
  // test.
  vi.stubGlobal('quilfen', { acquireControl: () => new Promise(() => {}) })
  vi.stubGlobal('requestAnimationFrame', () => 0)
  // The last argument replaces the whole state instead of merging, so nothing is left of the test
  // before.
  shell.setState({ ...initialShellState(), connectionState: 'connected', snapshot: everything }, true)
  stopKeeping = keepPanes()
  show({ workspaceId: 'w', sessionTabId: 'a', paneId: 'a1' }, { kind: 'zoomed-pane', paneId: 'a1' })
})
afterEach(() => stopKeeping())

/**
 * A missing id reads as "null": a temporary tab has no workspace and gives 'null t t1'.
 */
const shown = () => {
  const state = shell.getState()
  const place = `${state.selectedWorkspaceId} ${state.selectedSessionTabId} ${state.selectedPaneId}`
  return zoomedPaneId(state) ? `${place}, ${zoomedPaneId(state)} alone` : place
}
/**
 * Returns a function, since the table below is built before any test has set up its state.
 */
const arrives = (changed: ServiceSnapshot) => () => shell.setState({ snapshot: changed })

test.each([
  ['a press in the zoomed pane', () => focusPane('a1'), 'w a a1, a1 alone'],
  ['another pane of the tab', () => focusPane('a2'), 'w a a2'],
  ['a pane elsewhere', () => focusPane('c1'), 'v c c1'],
  ['a pane that is gone', () => focusPane('x'), 'w a a1, a1 alone'],
  ['revealing a pane of the tab', () => revealPane('a2'), 'w a a2, a2 alone'],
  ['revealing a pane elsewhere', () => revealPane('b1'), 'w b b1'],
  ['another workspace', () => selectWorkspace('v'), 'v c c1'],
  ['the same workspace', () => selectWorkspace('w'), 'w a a1, a1 alone'],
  ['a temporary tab', () => selectTemporaryTab(everything.temporaryTabs[0]!), 'null t t1'],
  ['the end of the zoom', () => toggleZoom('a1'), 'w a a1'],
  ['its own view tab', () => selectWorkbenchGroup('session:a'), 'w a a1'],
  ['another view tab', () => selectWorkbenchGroup('session:b'), 'w b b1'],
  ['a lost connection', () => shell.setState({ connectionState: 'disconnected' }), 'w a a1'],
  ['the other pane closing', arrives(snapshot(tabs('w', 'a: a1', 'b: b1'))), 'w a a1'],
  ['the zoomed pane closing', arrives(snapshot(tabs('w', 'a: S(a2|a3)'))), 'w a a2'],
  ['the tab closing', arrives(snapshot(tabs('w', 'b: b1'))), 'w b b1'],
  ['all tabs closing', arrives(snapshot([])), 'w null null'],
])('%s shows what it should', (_, act, expected) => {
  act()
  expect(shown()).toBe(expected)
})

test('a workspace without its selected tab goes on with what the machine shows first', () => {
  selectTemporaryTab(everything.temporaryTabs[0]!)
  // The empty list also takes away the temporary tab in front, which the default would have kept.
  arrives(snapshot(tabs('w', 'a: a1'), []))()
  expect(shown()).toBe('w a a1')
})

test('a closed view gives way to the one before it that is still open', () => {
  // The first step already ends the zoom, so the expected text has no "alone".
  for (const paneId of ['b1', 'a1', 'b1']) focusPane(paneId)
  // Tab b is gone from this snapshot, so going back from b1 reaches a1.
  showNextViewAfterClose(snapshot(tabs('w', 'a: S(a1|a2)')))
  expect(shown()).toBe('w a a1')
})
