/*
 * Runs the diff tab in a whole opened page whose service call is replaced, and checks which diff
 * is in front, which ones are kept and which failures are told. Each test gets its own page with a
 * workspace at /tmp. The cases about lateness start an opening without awaiting it, let the user
 * move on, and only then let it finish.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { GitFileDiff, GitWorktreeListing } from '../../../../domain/git/git-records'
import { selectWorktree } from '../../../model/folders/repository'
import { currentSelection, frontLeafId, show } from '../../../model/selection/front-view'
import { focusWorkbenchLeaf } from '../../../model/selection/workbench-groups'
import { shell } from '../../../model/state/shell-store'
import { openPage } from '../../../testing/open-page'
import { submitNewWorkspace } from '../../workspaces/new-workspace'
import { loadWorktrees } from '../load-repository'
import { DIFF_VIEWS, frontDiffPath, openWorktreeDiff } from './diff-views'

let page: Awaited<ReturnType<typeof openPage>>

beforeEach(async () => {
  page = await openPage()
  await submitNewWorkspace('app', '/tmp')
  // The answer carries no contents, only the path asked for and the mark of a binary file.
  page.quilfen.openGitDiff = async (_workspace, _worktree, path) => ({ path, binary: true }) as GitFileDiff
})

// The two cases meet different guards: the second opening aborts the first, while the change of
// machine leaves the signal alone and must be noticed by the check for the same workspace.
test.each<[string, () => unknown]>([
  ['another diff is wanted', () => openWorktreeDiff('b.txt')],
  ['the window shows another machine', () => shell.setState({ activeConnectionId: 'another' })],
])('a failure is not told when meanwhile %s', async (_, moveOn) => {
  const { openGitDiff } = page.quilfen
  // Replaced by the promise's own reject as soon as the service is called.
  let fail = (_failure: Error) => {}
  page.quilfen.openGitDiff = () => new Promise((_, reject) => (fail = reject))
  const opening = openWorktreeDiff('a.txt')
  // The first opening has already made its call, as it does so before it first waits. Only the
  // next one gets the quick answer again.
  page.quilfen.openGitDiff = openGitDiff
  await moveOn()
  fail(new Error('gone'))
  await opening
  expect(page.toasts).toEqual([])
})

test('a late diff does not cover the terminal that its user has turned to, or has pressed', async () => {
  await openWorktreeDiff('a.txt')
  const showTerminal = () => show(currentSelection(shell.getState()))
  const pressTerminal = () => {
    // With Event in place of UIEvent, the plain pointerdown below is also an instance of it, and
    // it is the current event while the leaf gets the focus.
    vi.stubGlobal('UIEvent', Event)
    vi.stubGlobal('event', new Event('pointerdown'))
    focusWorkbenchLeaf(frontLeafId(shell.getState())!)
  }
  for (const turn of [showTerminal, pressTerminal]) {
    const opening = openWorktreeDiff('b.txt')
    // Happens before the opening is awaited, so the diff arrives after the user has turned away.
    turn()
    await opening
    expect(frontDiffPath(shell.getState())).toBeNull()
  }
})

test('a diff stays that of its worktree when another one is chosen', async () => {
  const entries = [{ path: '/one' }, { path: '/two' }]
  page.quilfen.listGitWorktrees = async () => ({ entries }) as GitWorktreeListing
  await loadWorktrees()
  await openWorktreeDiff('a.txt')
  selectWorktree('/two')
  expect(frontDiffPath(shell.getState())).toBeNull()
  // The same path in the other worktree has a key of its own, so this opens a second diff rather
  // than showing the first.
  await openWorktreeDiff('a.txt')
  expect(frontDiffPath(shell.getState())).toBe('a.txt')
  selectWorktree('/one')
  expect(frontDiffPath(shell.getState())).toBeNull()
})

test('the diffs of a closed workspace are kept no longer', async () => {
  // This earlier state still names the closed workspace, so its diffs can be asked for afterwards.
  const closed = shell.getState()
  await openWorktreeDiff('a.txt')
  expect(DIFF_VIEWS.tabs(closed)).toEqual(['diff:/tmp//a.txt'])

  await submitNewWorkspace('other', '/usr')
  const { snapshot } = shell.getState()
  const workspaces = snapshot!.workspaces.filter(({ id }) => id !== closed.selectedWorkspaceId)
  shell.setState({ snapshot: { ...snapshot!, workspaces } })
  // Closed workspaces are cleared out when the diffs next change, which this opening brings about.
  await openWorktreeDiff('b.txt')
  expect([DIFF_VIEWS.tabs(closed), DIFF_VIEWS.tabs(shell.getState())]).toEqual([[], ['diff:/usr//b.txt']])
})
