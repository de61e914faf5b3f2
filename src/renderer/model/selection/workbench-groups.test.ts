/*
 * Moves panes between workbench groups on an opened page and checks the order of the groups, the
 * selected pane and the panes of the current tab. The first test takes one pane out and back, then
 * compares the layout with what another computer reads. The second changes order and selection
 * while a move is pending, then leaves one move unanswered and switches the machine.
 */
import { expect, test, vi } from 'vitest'
import { openTemporaryTerminal } from '../../features/workspaces/temporary-terminal'
import { openPage } from '../../testing/open-page'
import { splitFocusedPane } from '../panes/split-pane'
import { currentTab } from '../state/selectors'
import { shell } from '../state/shell-store'
import { moveViewTab } from '../views/view-tabs'
import { detachViewToGroup, dropViewOnGroup } from '../workbench/group-moves'
import { startPaneDrag } from '../workbench/view-drag'
import { focusPane } from './select-terminals'
import { activeGroup, selectWorkbenchGroup } from './workbench-groups'

const groupIds = () => shell.getState().workbenchLayout.groups.map(({ id }) => id)
const selectedPaneId = () => shell.getState().selectedPaneId

test('a pane moves out of its tab and back in, and each view tab remembers its pane', async () => {
  const page = await openPage()
  await openTemporaryTerminal()
  await splitFocusedPane('RIGHT')
  await splitFocusedPane('DOWN')
  const [first, second, third] = currentTab(shell.getState())!.panes.map(({ id }) => id)
  focusPane(second!)

  await detachViewToGroup(third!)
  const [home, detached] = groupIds()
  expect([activeGroup(shell.getState())?.id, selectedPaneId()]).toEqual([detached, third])
  expect(currentTab(shell.getState())!.panes).toHaveLength(1)
  // No leaf is named, so the group falls back on the one remembered for it, which is the second
  // pane focused before the move.
  selectWorkbenchGroup(home!)
  expect(selectedPaneId()).toBe(second)

  moveViewTab(detached!, home!, true)
  expect(groupIds()).toEqual([detached, home])
  startPaneDrag(third!)
  await dropViewOnGroup(home!, first!, 'LEFT')
  // The detached group held only the third pane, so it goes once that pane is back in the first
  // tab.
  expect([groupIds(), selectedPaneId()]).toEqual([[home], third])
  expect(currentTab(shell.getState())!.panes).toHaveLength(3)

  // Another computer shows the same.
  const { quilfen } = await page.anotherComputer()
  // The view is JSON that holds the layout as a JSON string of its own, hence two parses.
  await vi.waitFor(async () => {
    const [view] = (await quilfen.getSnapshot()).workbenchViewsJson
    expect(JSON.parse(JSON.parse(view!).layoutJson)).toEqual(shell.getState().workbenchLayout)
  })
  expect(page.toasts).toEqual([])
})

test('what the user arranges and selects while a pane moves holds', async () => {
  const { quilfen } = await openPage()
  await openTemporaryTerminal()
  await splitFocusedPane('RIGHT')
  await splitFocusedPane('DOWN')
  const [first, second, third] = currentTab(shell.getState())!.panes.map(({ id }) => id)
  await detachViewToGroup(second!)
  const [home, detached] = groupIds()

  // Not awaited yet, so that the next two calls happen while the move is under way.
  const move = detachViewToGroup(third!)
  moveViewTab(detached!, home!, true)
  selectWorkbenchGroup(home!, first)
  await move
  expect(groupIds()).toEqual([detached, home, expect.any(String)])
  expect(selectedPaneId()).toBe(first)

  // The first pane is alone in its group by now, and this gives it a neighbour again.
  await splitFocusedPane('RIGHT')
  const { detachPaneToTab } = quilfen
  // This answer never comes, so the move started next stays pending and must not be awaited.
  quilfen.detachPaneToTab = () => new Promise(() => {})
  void detachViewToGroup(first!)
  quilfen.detachPaneToTab = detachPaneToTab
  // Another machine does not wait for the answer.
  shell.setState({ activeConnectionId: 'next' })
  // Three groups exist already, so a fourth shows that this move went through despite the pending
  // one.
  const moveThere = () => detachViewToGroup(first!).then(groupIds)
  await expect.poll(moveThere).toHaveLength(4)
})
