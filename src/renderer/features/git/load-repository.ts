import { shallow } from 'zustand/vanilla/shallow'
import { asOne } from '../../../domain/as-one'
import { shownErrorMessage } from '../../../domain/error-message'
import type { GitWorktreeListing } from '../../../domain/git/git-records'
import { findWorktreeForPath } from '../../../domain/git/worktree-context'
import { shareReadsOf } from '../../../domain/share-reads'
import { workspaceAgents } from '../../../domain/workspaces/snapshot-lookups'
import { subscribeServiceEvent } from '../../model/events/service-events'
import { whenOutdated } from '../../model/events/when-outdated'
import { verifyWorkspaceFolder } from '../../model/folders/missing-folder'
import { gitHistory, selectWorktree, worktrees } from '../../model/folders/repository'
import { currentTab, folderKey, selectedWorkspace, viewScope, workspaceIn } from '../../model/state/selectors'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'

const MOST_COMMITS = 300

/**
 * Reads the selected workspace's repository whenever it may have changed. Every answer is kept for the folder that
 * it tells of, so a late one never shows in another workspace.
 */
export function keepRepository(): () => void {
  return asOne(
    shell.subscribe(
      state => [state.connectionState, state.serviceIdentity, selectedFolder(state)],
      loadRepository,
      {
        equalityFn: shallow,
        fireImmediately: true,
      },
    ),
    shell.subscribe(agentFolders, folders => folders && void loadWorktrees()),
    shell.subscribe(
      state => [state.selectedPaneId, focusedAgentWorktree(state)],
      ([, path]) => path && selectWorktree(path),
      { equalityFn: shallow },
    ),
    afterGitCommands(loadRepository),
    // What is known of the history changes only by commands.
    whenOutdated(() => (gitHistory(shell.getState()) ? loadWorktrees() : loadRepository())),
  )
}

/** In any terminal of the machine. One whose text is unknown may be such, too. */
export function afterGitCommands(listener: () => void): () => void {
  return subscribeServiceEvent(event => {
    if (event.kind === 'terminalTaskCompleted' && /^\s*(?:git(?:\s|$)|$)/.test(event.command)) listener()
  })
}

export function loadRepository(): void {
  void loadWorktrees()
  void loadGitHistory()
}

export async function loadWorktrees(): Promise<void> {
  const scope = connectedScope()
  if (scope) await readWorktrees(scope)
}

/** Counts the changes in each worktree, too, which may take a while. The plain listing is there before. */
async function refreshWorktrees(): Promise<void> {
  await loadWorktrees()
  const scope = connectedScope()
  if (scope && worktrees(shell.getState())) await countChanges(scope)
}

export async function refreshRepository(): Promise<void> {
  await Promise.all([refreshWorktrees(), loadGitHistory()])
}

async function loadGitHistory(): Promise<void> {
  const scope = connectedScope()
  if (scope) await readHistory(scope)
}

const readWorktrees = shareReadsOf(async scope => {
  const workspace = workspaceIn(shell.getState(), scope)
  if (!workspace) return
  const key = folderKey(shell.getState(), workspace)
  // If even that cannot be found out, the next request fails as well.
  const isFolderThere = await verifyWorkspaceFolder(workspace, 'once').catch(() => true)
  if (!isFolderThere) return
  try {
    keepWorktrees(key, await quilfen.listGitWorktrees(workspace.id, false), null)
  } catch (failure) {
    keepWorktrees(key, null, shownErrorMessage(failure))
  }
})

const countChanges = shareReadsOf(async scope => {
  const workspace = workspaceIn(shell.getState(), scope)
  if (!workspace) return
  const key = folderKey(shell.getState(), workspace)
  const plainListing = () => shell.getState().worktreesByFolder.get(key)
  const before = plainListing()
  const listing = await quilfen.listGitWorktrees(workspace.id, true).catch(() => null)
  // After a failure the plain listing stays, and so does one that has come meanwhile and is newer.
  if (listing && plainListing() === before) keepWorktrees(key, listing, null)
})

const readHistory = shareReadsOf(async scope => {
  const workspace = workspaceIn(shell.getState(), scope)
  if (!workspace) return
  const key = folderKey(shell.getState(), workspace)
  const history = await quilfen.listGitHistory(workspace.id, MOST_COMMITS).catch(() => null)
  shell.setState(({ gitHistoryByFolder }) => ({
    gitHistoryByFolder: new Map(gitHistoryByFolder).set(key, history),
  }))
})

function keepWorktrees(key: string, listing: GitWorktreeListing | null, error: string | null): void {
  const state = shell.getState()
  const chosenWorktreeByFolder = new Map(state.chosenWorktreeByFolder)
  const isChoiceGone = listing?.entries.every(({ path }) => path !== chosenWorktreeByFolder.get(key))
  if (isChoiceGone) chosenWorktreeByFolder.delete(key)
  shell.setState({
    worktreesByFolder: new Map(state.worktreesByFolder).set(key, listing),
    worktreesErrorByFolder: new Map(state.worktreesErrorByFolder).set(key, error),
    chosenWorktreeByFolder,
  })
}

/** Of the selected workspace. */
function connectedScope(): string | null {
  const state = shell.getState()
  return state.connectionState === 'connected' && state.selectedWorkspaceId ? viewScope(state) : null
}

function selectedFolder(state: ShellState): string | undefined {
  const workspace = selectedWorkspace(state)
  return workspace && folderKey(state, workspace)
}

/** Where the workspace's agents work, in one text. An agent that goes elsewhere may have made a worktree. */
function agentFolders(state: ShellState): string {
  const workspace = selectedWorkspace(state)
  const agents = workspace ? workspaceAgents(workspace) : []
  return [...new Set(agents.map(({ agent }) => agent.cwd))].sort().join('\0')
}

function focusedAgentWorktree(state: ShellState): string | undefined {
  const pane = currentTab(state)?.panes.find(({ id }) => id === state.selectedPaneId)
  return findWorktreeForPath(worktrees(state), pane?.agent?.cwd)?.path
}
