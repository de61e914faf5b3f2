/*
 * Checks splitting, resizing and divider moves against a service that other clients change too.
 * Each test starts with one temporary terminal under the page's control, since sizes and divider
 * positions are sent under a lease. Conflicts are made by leaving the page with an outdated layout
 * version. The request counts then show whether a refusal led to exactly one retry, and the toasts
 * that the user was not bothered with it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { openTemporaryTerminal } from '../../features/workspaces/temporary-terminal'
import { openPage } from '../../testing/open-page'
import { currentTab } from '../state/selectors'
import { shell } from '../state/shell-store'
import { splitFocusedPane } from './split-pane'
import { commitSplitRatio } from './split-ratios'
import { resizeTerminalBatched } from './terminal-sizes'

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(async () => {
  page = await openPage()
  await openTemporaryTerminal()
  await vi.waitFor(() => expect(shell.getState().currentLease?.lease.role).toBe('CONTROLLER'))
})

const shownTab = () => currentTab(shell.getState())!
/**
 * Reads from the service and not from the store, so it shows what has really arrived, as [rows,
 * columns] by pane.
 */
const sizesOnService = async () => {
  const { temporaryTabs } = await page.quilfen.getSnapshot()
  return temporaryTabs[0]!.panes.map(({ rows, columns }) => [rows, columns])
}

/** Another computer splits the shown tab, and this page has not heard of it yet. */
async function splitElsewhere(): Promise<SessionTab> {
  const { snapshot } = shell.getState()
  const { panes, layoutVersion } = shownTab()
  const { quilfen } = await page.anotherComputer()
  const input = { paneId: panes[0]!.id, axis: 'DOWN', expectedLayoutVersion: layoutVersion } as const
  const split = await quilfen.splitPane(input)
  // Puts the earlier snapshot back, whatever has come in during the wait, so that the page's next
  // request carries the old layout version and is refused.
  shell.setState({ snapshot })
  return split
}

test('a split meets that of another client, and the new pane is the selected one', async () => {
  const splitByOther = await splitElsewhere()
  await splitFocusedPane('RIGHT')
  // One refused request and one after the refresh. The three panes are the first one, the other
  // client's and the page's own.
  expect(page.count('splitPane')).toBe(2)
  expect(shownTab().panes).toHaveLength(3)
  expect(splitByOther.panes.map(pane => pane.id)).not.toContain(shell.getState().selectedPaneId)
  expect(page.toasts).toEqual([])
})

// Had they run at once, all four would carry the same layout version. One after the other, they
// add four panes to the first: 5.
test('quick presses split one after the other', async () => {
  await Promise.all(Array.from({ length: 4 }, () => splitFocusedPane('RIGHT')))
  expect([shownTab().panes.length, page.toasts]).toEqual([5, []])
})

test('a burst of sizes is one request, with all panes of the tab', async () => {
  await splitFocusedPane('RIGHT')
  const paneId = shell.getState().selectedPaneId!
  const [other] = await sizesOnService()
  // Rows run from 1 to 50 and the last size wins, hence [50, 90]. The neighbour goes along in the
  // request with its size unchanged.
  const sent = Array.from({ length: 50 }, (_, index) =>
    resizeTerminalBatched({ paneId, rows: index + 1, columns: 90 }),
  )
  await Promise.all(sent)
  expect(page.count('resizeTerminals')).toBe(1)
  expect(await sizesOnService()).toEqual([other, [50, 90]])
})

test('without control no size is sent, and a refused one asks for control again', async () => {
  const other = await page.anotherComputer()
  const { id, panes } = shownTab()
  const size = { paneId: panes[0]!.id, rows: 30, columns: 90 }
  // The role lets the size be sent, but the service refuses the made-up epoch. Its single
  // character also tells it from the real one that is waited for below.
  const stale = { tabId: id, lease: { role: 'CONTROLLER', epoch: '1' } } as const
  shell.setState({ currentLease: stale })
  await resizeTerminalBatched(size)
  await vi.waitFor(() => expect(shell.getState().currentLease?.lease.epoch.length).toBeGreaterThan(1))
  await resizeTerminalBatched(size)
  expect(await sizesOnService()).toEqual([[30, 90]])

  await other.quilfen.acquireControl(id, true)
  await vi.waitFor(() => expect(shell.getState().currentLease?.lease.role).toBe('OBSERVER'))
  await resizeTerminalBatched({ ...size, rows: 40 })
  // The refused size and the repeated one. The third was held back, as the page is an observer by
  // then.
  expect(page.count('resizeTerminals')).toBe(2)
  expect(page.toasts).toEqual([])
})

test('a divider is stored where it was let go, also on a layout that has changed meanwhile', async () => {
  await splitFocusedPane('RIGHT')
  await splitElsewhere()
  // The root is still the page's own split, because the other client divided a pane beneath it.
  // The retry therefore finds the same id in the refreshed tab.
  await commitSplitRatio(shownTab().root!.id, 0.3)
  expect(page.count('resizeSplit')).toBe(2)
  const { temporaryTabs } = await page.quilfen.getSnapshot()
  expect(temporaryTabs[0]!.root!.branch?.ratio).toBe(0.3)
  expect(shell.getState().workbenchLayout.groups[0]!.root.branch?.ratio).toBe(0.3)
  expect(page.toasts).toEqual([])
})
