/*
 * Checks which tab and pane a window selects first: the view used last if it still fits the
 * snapshot, else a first tab.
 */
import { expect, test } from 'vitest'
import { initialSelection } from './initial-selection'
import type { ActiveView, ServiceSnapshot, SessionTab } from './snapshot'

const tab = (workspaceId: string, id: string) =>
  ({ id, workspaceId, panes: [{ id: `${id}1` }, { id: `${id}2` }] }) as SessionTab

/**
 * `view` is workspace, tab and pane parted by blanks. A leading blank, as in " t t1", gives the
 * empty workspace id that temporary tabs carry here.
 */
function snapshot(workspaces: Record<string, string[]>, temporary: string[], view?: string): ServiceSnapshot {
  const [workspaceId, sessionTabId, paneId] = view?.split(' ') ?? []
  return {
    workspaces: Object.entries(workspaces).map(([id, tabs]) => ({
      id,
      sessionTabs: tabs.map(name => tab(id, name)),
    })),
    temporaryTabs: temporary.map(name => tab('', name)),
    activeView: view === undefined ? null : ({ workspaceId, sessionTabId, paneId } as ActiveView),
  } as unknown as ServiceSnapshot
}

const everything = { w: ['a', 'b'], v: ['c'] }

// In "w b a1" the pane exists but in tab a, and in "w c c1" the tab belongs to v, so both fall
// back to a1. With w empty, the temporary tab comes before the tab of v.
test.each([
  ['the pane used last', snapshot(everything, ['t'], 'v c c2'), 'v c c2'],
  ['a temporary one, too', snapshot(everything, ['t'], ' t t1'), 'null t t1'],
  ['not a pane of another tab', snapshot(everything, ['t'], 'w b a1'), 'w a a1'],
  ['not a pane that has moved', snapshot(everything, ['t'], 'w c c1'), 'w a a1'],
  ['the first temporary tab', snapshot({ w: [], v: ['c'] }, ['t']), 'null t t1'],
  ['nothing', snapshot({ w: [] }, []), 'null null null'],
  ['nothing without a snapshot', null, 'null null null'],
])('a window begins with %s', (_, from, expected) => {
  const { workspaceId, sessionTabId, paneId } = initialSelection(from)
  expect(`${workspaceId} ${sessionTabId} ${paneId}`).toBe(expected)
})
