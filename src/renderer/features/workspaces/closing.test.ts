/*
 * Tests closing against an opened page with a service behind it: panes, tabs, temporary tabs and
 * workspaces. Each test starts from one new workspace, acts through the functions the interface
 * uses, and then looks at the shell state, the toasts or the service's own snapshot. A second
 * client plays the other computer that changes things meanwhile. Confirmations are answered by the
 * test, which must first wait until one is open.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Workspace } from '../../../domain/workspaces/snapshot'
import { answerConfirmation, openConfirmation } from '../../model/dialogs/ask-to-confirm'
import { splitFocusedPane } from '../../model/panes/split-pane'
import { currentPlace, frontLeafId } from '../../model/selection/front-view'
import { currentTab } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { refreshSnapshot } from '../../model/state/snapshot'
import { closeActiveGroup } from '../../model/views/close-views'
import { openPage } from '../../testing/open-page'
import { closeBrowserTab } from '../browser/tabs/browser-tabs'
import { bringBrowserTabInFront, openBrowserView } from '../browser/tabs/open-browser-view'
import { openGitGraph } from '../git/graph/graph-views'
import { closePaneWithConfirm, closeSessionTabWithConfirm } from './close-terminals'
import { closeWorkspaceWithConfirm } from './close-workspace'
import { newTerminalTab } from './new-terminal-tab'
import { submitNewWorkspace } from './new-workspace'
import { openTemporaryTerminal } from './temporary-terminal'

let page: Awaited<ReturnType<typeof openPage>>
let workspace: Workspace

// Each test gets its own page, and the workspace is read back from the state because its id is
// given during creation.
beforeEach(async () => {
  page = await openPage()
  await submitNewWorkspace('app', '/tmp')
  workspace = shell.getState().snapshot!.workspaces[0]!
})

/**
 * Reads the state anew at each call, so a result kept from before a change is an old tab. It
 * expects that some tab is shown.
 */
const shownTab = () => currentTab(shell.getState())!
/**
 * The question opens only after the prepare call has been answered, so an answer given at once
 * would come too early.
 */
const isAsked = () => vi.waitFor(() => expect(openConfirmation.current()).not.toBeNull())

/**
 * Input needs the epoch of a control lease, so control of the tab is taken first. The program
 * starts some time after its input was sent, hence the wait until the service reports it as
 * running.
 */
async function runProgram(paneId: string): Promise<void> {
  const { id, layoutVersion } = shownTab()
  const lease = await page.quilfen.acquireControl(id, true)
  await page.quilfen.sendInput(paneId, lease!.epoch, new TextEncoder().encode('sleep 100\n'))
  await vi.waitFor(async () => {
    expect((await page.quilfen.prepareClosePane(paneId, layoutVersion)).processRunning).toBe(true)
  })
}

/** The machine tells every window of the change, and this one before it has its answer. */
function answerLate(): void {
  // The original is kept and called first. The pane is thus already closed on the service while
  // its answer is held back for 100 ms, which leaves time for the change notice to come first.
  const { closePane } = page.quilfen
  page.quilfen.closePane = async (...given) => {
    const remaining = await closePane(...given)
    await new Promise(resolve => setTimeout(resolve, 100))
    return remaining
  }
}

test('a pane whose tab changes during the question is asked about again, and then closed', async () => {
  await splitFocusedPane('RIGHT')
  const [kept, closed] = shownTab().panes
  await runProgram(closed!.id)
  const closing = closePaneWithConfirm(closed!.id)
  await isAsked()
  const other = await page.anotherComputer()
  const expectedLayoutVersion = shownTab().layoutVersion
  // Splitting the other pane changes the layout version of the tab while the first question is
  // open. The close call that follows is therefore refused as stale.
  await other.quilfen.splitPane({ paneId: kept!.id, axis: 'DOWN', expectedLayoutVersion })
  answerConfirmation(true)
  // The second attempt prepares again, finds the program still running and asks once more.
  await isAsked()
  answerConfirmation(true)
  await closing
  // Two panes at first, three after the split from elsewhere, and two again without the closed
  // one.
  expect(shownTab().panes).toHaveLength(2)
  expect(shownTab().panes).not.toContainEqual(expect.objectContaining({ id: closed!.id }))
  expect(page.toasts).toEqual([])
})

test('after a pane, the one before it is selected', async () => {
  await splitFocusedPane('RIGHT')
  await splitFocusedPane('RIGHT')
  // The first pane is skipped. With three panes, it would be selected if the choice went to the
  // other end of the tab.
  const [, second, third] = shownTab().panes
  answerLate()
  await closePaneWithConfirm(third!.id)
  expect(shell.getState().selectedPaneId).toBe(second!.id)
})

test('a tab that is closed elsewhere goes without a question, and the one before it comes back', async () => {
  const first = shownTab()
  await newTerminalTab()
  const second = shownTab()
  await newTerminalTab()
  const third = shownTab()
  // This page does not hear of it.
  page.quilfen.getSnapshot = () => new Promise(() => {})
  const other = await page.anotherComputer()
  const { token } = await other.quilfen.prepareCloseSessionTab(third.id, third.layoutVersion)
  await other.quilfen.closeSessionTab(third.id, third.layoutVersion, token)

  // The prepare call does not find the tab, and that counts as closed. No confirmation is answered
  // here, so a question would leave the test waiting.
  expect(await closeSessionTabWithConfirm(third.id)).toBe(true)
  expect(shownTab().id).toBe(second.id)
  expect(await closeSessionTabWithConfirm(second.id)).toBe(true)
  expect(shownTab().id).toBe(first.id)
  expect(page.toasts).toEqual([])
})

test.each([
  ['terminal', newTerminalTab],
  ['Git graph', openGitGraph],
])('closing a temporary terminal leads back to the %s that was in front before', async (_, open) => {
  // With a second workspace there is more than one place to land on, so a return to the wrong one
  // would be noticed.
  await submitNewWorkspace('second', '/tmp')
  await open()
  const origin = currentPlace(shell.getState())
  await openTemporaryTerminal()
  expect(shownTab().workspaceId).toBe('')
  answerLate()
  // The temporary tab has a single pane, so closing it leaves no remainder and takes the path that
  // leaves the whole tab.
  await closePaneWithConfirm(shownTab().panes[0]!.id)
  expect(currentPlace(shell.getState())).toEqual(origin)
  expect(shell.getState().snapshot?.temporaryTabs).toEqual([])
})

test('whatever closes among the temporary tabs leads to another one, as long as any is left', async () => {
  const shownPlace = currentPlace(shell.getState())
  const openTab = () => openBrowserView('https://example.org/', { workspaceId: null })!
  const [first, second, third] = [openTab(), openTab(), openTab()]
  const inFront = () => frontLeafId(shell.getState())
  // The order of last use is now second, first, third. Closing the third must lead to the first,
  // although the second stands beside it.
  bringBrowserTabInFront(first)
  bringBrowserTabInFront(third)
  closeBrowserTab(third)
  expect(inFront()).toBe(first)

  await openTemporaryTerminal()
  const { id, layoutVersion } = shownTab()
  const other = await page.anotherComputer()
  const { token } = await other.quilfen.prepareCloseSessionTab(id, layoutVersion)
  await other.quilfen.closeSessionTab(id, layoutVersion, token)
  // The tab was closed by the other client, so here it goes through a refresh and not through the
  // closing functions.
  await refreshSnapshot()
  expect(inFront()).toBe(first)

  // Nobody has seen the second one since the window was opened.
  shell.setState({ viewHistoryByScope: new Map() })
  // With the history emptied, there is no earlier view to return to, and the remaining temporary
  // tab must be found without it.
  closeBrowserTab(first)
  expect(inFront()).toBe(second)
  closeBrowserTab(second)
  // Only when the last temporary tab is gone does the view return to the place from before the
  // test opened them.
  expect(currentPlace(shell.getState())).toEqual(shownPlace)
})

test('what the user does not want closed stays', async () => {
  // Without a running program the tab would close with no question to decline.
  await runProgram(shownTab().panes[0]!.id)
  const closingGroup = closeActiveGroup()
  await isAsked()
  answerConfirmation(false)
  await closingGroup
  const closingWorkspace = closeWorkspaceWithConfirm(workspace)
  await isAsked()
  expect(openConfirmation.current()?.question).toBe(
    'Close app and remove 1 tab, 1 pane, and 1 running process?',
  )
  answerConfirmation(false)
  await closingWorkspace
  // Asks the service itself, so a tab that had vanished only there would be noticed too.
  expect((await page.quilfen.getSnapshot()).workspaces[0]?.sessionTabs).toHaveLength(1)
})

test.each([
  ['tab', 'prepareCloseSessionTab', () => closeSessionTabWithConfirm(shownTab().id)],
  ['pane', 'prepareClosePane', () => closePaneWithConfirm(shownTab().panes[0]!.id)],
  ['workspace', 'prepareCloseWorkspace', () => closeWorkspaceWithConfirm(workspace)],
] as const)('a %s is not closed on another machine', async (kind, preparation, close) => {
  // The three preparations take different arguments, so the cast gives them one common shape for
  // the wrapper.
  const prepare = page.quilfen[preparation] as (...words: unknown[]) => Promise<never>
  page.quilfen[preparation] = async (...words: unknown[]) => {
    const prepared = await prepare(...words)
    // The switch falls between the answer to the preparation and the check that follows it. The
    // refusal thus comes before a question, which is why none is answered here, not even for the
    // workspace.
    shell.setState({ activeConnectionId: 'another' })
    return prepared
  }
  await close()
  // A single toast also shows that the refusal is not taken for a stale layout and tried again.
  expect(page.toasts).toEqual([
    `Could not close ${kind}: The window shows another machine now, so this was not done.`,
  ])
  expect((await page.quilfen.getSnapshot()).workspaces[0]?.sessionTabs).toHaveLength(1)
})
