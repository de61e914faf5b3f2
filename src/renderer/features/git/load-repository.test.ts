/*
 * Tests how the repository's worktrees and history are read and kept, through the real store and a
 * page whose service is replaced in parts. Each test starts with two workspaces, the second of
 * them selected, and with keepRepository running, so selecting a workspace or publishing an event
 * starts reads by itself. Tests first wait for the listing of that second workspace, so that the
 * first read cannot mix with what they change afterwards.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { Agent } from '../../../domain/agents/agent'
import type { GitWorktreeEntry, GitWorktreeListing } from '../../../domain/git/git-records'
import type { ServiceEvent } from '../../../domain/service/service-event'
import { findPaneInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { publishServiceEvent } from '../../model/events/service-events'
import { inspectedWorktree, selectWorktree, worktrees, worktreesError } from '../../model/folders/repository'
import { selectWorkspace } from '../../model/selection/select-terminals'
import { shell } from '../../model/state/shell-store'
import { openPage } from '../../testing/open-page'
import { submitNewWorkspace } from '../workspaces/new-workspace'
import { keepRepository, loadWorktrees, refreshRepository } from './load-repository'

let page: Awaited<ReturnType<typeof openPage>>
/** The worktrees of each workspace's repository. Without any, the answer is a long time coming. */
let worktreePaths: Record<string, string[]>
/**
 * Lets the listings without paths go on, all at once, since they wait for the same promise.
 */
let answerSlowOnes: () => void

beforeEach(async () => {
  page = await openPage()
  await submitNewWorkspace('one', '/tmp')
  await submitNewWorkspace('two', '/usr')
  worktreePaths = { one: ['/one'], two: ['/two', '/three'] }
  const slow = new Promise<void>(resolve => {
    answerSlowOnes = resolve
  })
  // Replaced before keepRepository starts, because that reads at once. The paths are looked up
  // when the request comes, so a request that is waiting answers "late" even if paths are set
  // meanwhile.
  page.quilfen.listGitWorktrees = async id => {
    const { label } = shell.getState().snapshot!.workspaces.find(workspace => workspace.id === id)!
    const paths = worktreePaths[label]
    if (!paths) await slow
    const entries = (paths ?? ['late']).map(path => ({ path, isCurrent: false }) as GitWorktreeEntry)
    return { entries } as GitWorktreeListing
  }
  vi.stubGlobal('addEventListener', () => {})
  vi.stubGlobal('removeEventListener', () => {})
  // keepRepository returns the function that ends its subscriptions. Without this, those of one
  // test would still react in the next.
  onTestFinished(keepRepository())
})

const select = (label: string) =>
  selectWorkspace(shell.getState().snapshot!.workspaces.find(workspace => workspace.label === label)!.id)
/**
 * Undefined while no listing is kept for the selected workspace, which is not the same as an empty
 * one.
 */
const shownPaths = () => worktrees(shell.getState())?.entries.map(({ path }) => path)
const shows = (...paths: string[]) => vi.waitFor(() => expect(shownPaths()).toEqual(paths))

test('a missing folder is found when its drive has come', async () => {
  await shows('/two', '/three')
  const { getWorkspaceDirectory } = page.quilfen
  page.quilfen.getWorkspaceDirectory = async id => ({
    ...(await getWorkspaceDirectory(id)),
    available: false,
  })
  // The read ends at the folder check, before it asks for any worktrees.
  await loadWorktrees()
  expect(shell.getState().missingFolder).toMatchObject({ isPromptOpen: true })
  page.quilfen.getWorkspaceDirectory = getWorkspaceDirectory
  // Nothing is loaded by hand here: the event alone has to lead to another look at the folder.
  publishServiceEvent({ kind: 'stateChanged', reason: 'RESYNC_REQUIRED' } as ServiceEvent)
  await vi.waitFor(() => expect(shell.getState().missingFolder).toBeNull())
})

test('a late answer never shows in another workspace', async () => {
  await shows('/two', '/three')
  // From now on, a listing for this workspace waits until answerSlowOnes is called.
  delete worktreePaths.one
  select('one')
  // This workspace has not been read before, so there is nothing to show yet.
  expect(shownPaths()).toBeUndefined()
  select('two')
  // Expected without waiting, because the listing of this folder was kept.
  expect(shownPaths()).toEqual(['/two', '/three'])
  answerSlowOnes()
  // Waits for a read of the selected workspace, which gives the late answer time to arrive.
  await loadWorktrees()
  expect(shownPaths()).toEqual(['/two', '/three'])
  select('one')
  // The late answer was not thrown away, but belongs to this folder.
  await shows('late')
})

test('a worktree that is gone is not looked into any more', async () => {
  await shows('/two', '/three')
  selectWorktree('/three')
  expect(inspectedWorktree(shell.getState())?.path).toBe('/three')
  worktreePaths.two = ['/two']
  await loadWorktrees()
  expect(inspectedWorktree(shell.getState())?.path).toBe('/two')
  // The path comes back to show that the choice itself was forgotten, and not just without a match
  // for a while.
  worktreePaths.two = ['/two', '/three']
  await loadWorktrees()
  expect(inspectedWorktree(shell.getState())?.path).toBe('/two')
})

test('what is listed while changes are being counted is newer', async () => {
  await shows('/two', '/three')
  const list = page.quilfen.listGitWorktrees
  // Resolves once a counted listing has been taken and is being held back, with the function that
  // lets it go. Plain listings pass through at once.
  const counting = new Promise<() => void>(begin => {
    page.quilfen.listGitWorktrees = async (id, isCounted) => {
      const listing = await list(id, isCounted)
      if (isCounted) await new Promise<void>(end => begin(end))
      return listing
    }
  })
  const refreshing = refreshRepository()
  const endCounting = await counting
  // The held listing still has the old paths, as it was taken before this line.
  worktreePaths.two = ['/new']
  await loadWorktrees()
  endCounting()
  await refreshing
  // countChanges compares the kept listing with the one from before its request, and drops its own
  // answer because another has come between.
  expect(shownPaths()).toEqual(['/new'])
})

test('a failure is told in its own workspace, until a read succeeds', async () => {
  await shows('/two', '/three')
  const list = page.quilfen.listGitWorktrees
  page.quilfen.listGitWorktrees = () => Promise.reject(new Error('GIT_FAILED: fatal: bad config'))
  await loadWorktrees()
  // A failed read replaces the earlier listing, and the message is shown without its leading code.
  expect([shownPaths(), worktreesError(shell.getState())]).toEqual([undefined, 'fatal: bad config'])
  page.quilfen.listGitWorktrees = list
  select('one')
  // Errors are kept by folder, so that of the other workspace does not show here.
  expect(worktreesError(shell.getState())).toBeNull()
  // Selecting the workspace again changes the folder that keepRepository watches, which starts the
  // read that clears the error.
  select('two')
  await shows('/two', '/three')
  expect(worktreesError(shell.getState())).toBeNull()
})

test('the focused agent leads into its worktree, until the user chooses another', async () => {
  await shows('/two', '/three')
  // Changed as a copy, so that the agent appears to the subscribers in a single step, with
  // setState.
  const snapshot = structuredClone(shell.getState().snapshot!)
  const { pane } = findPaneInSnapshot(snapshot, shell.getState().selectedPaneId!)!
  // A folder inside the worktree, so it is found by what contains it and not by an equal path.
  pane.agent = { cwd: '/three/src' } as Agent
  shell.setState({ snapshot })
  expect(inspectedWorktree(shell.getState())?.path).toBe('/three')
  selectWorktree('/two')
  await loadWorktrees()
  // The agent still works in "/three", but its worktree is selected only when the focused pane or
  // that worktree changes, not after each read.
  expect(inspectedWorktree(shell.getState())?.path).toBe('/two')
})

// Space before the command is allowed, and "git" has to be a whole word, with or without
// arguments.
test.each([
  [' git commit -m x', 1],
  ['git', 1],
  ['gitk', 0],
])('"%s" in any terminal reads the repository %d times', async (command, reads) => {
  await shows('/two', '/three')
  // Counted from here, since opening the page and the first read have already made such requests.
  const historyReads = page.count('listGitHistory')
  const folderReads = page.count('getWorkspaceDirectory')
  publishServiceEvent({ kind: 'terminalTaskCompleted', command } as ServiceEvent)
  await vi.waitFor(() => expect(page.count('listGitHistory')).toBe(historyReads + reads))
  expect(page.count('getWorkspaceDirectory')).toBe(folderReads + reads)
})
