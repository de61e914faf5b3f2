/*
 * Holds the listings of past conversations that the sidebar shows, and reads them for the selected
 * workspace. A read takes scope and limit from the store, asks through the cached listing call and
 * files the answer under a key made of workspace, root and scope. Reads may overlap, so a
 * module-wide token marks the newest one, and older ones must not touch the state once they have
 * been overtaken.
 */
import type {
  AgentHistoryEntry,
  AgentHistoryListing,
  AgentHistoryScope,
} from '../../../../domain/agents/agent-history'
import { SupersededRequestError } from '../../../../domain/agents/agent-history-cache'
import { setBoundedLru } from '../../../../domain/collections'
import { shownErrorMessage } from '../../../../domain/error-message'
import { diffBasePath, inspectedWorktree, worktrees } from '../../../model/folders/repository'
import { featureStore } from '../../../model/state/feature-store'
import type { ShellState } from '../../../model/state/shell-state'
import { shell } from '../../../model/state/shell-store'
import { listAgentHistoryCached } from './agent-history'

export const FILE_SIDEBAR_HISTORY_PAGE_SIZE = 50
export const MOST_LISTED_CONVERSATIONS = 500
const FILE_SIDEBAR_HISTORY_CACHE_SIZE = 8

export type SidebarScope = Exclude<AgentHistoryScope, 'temporary'>

interface HistoryState {
  scope: SidebarScope
  limit: number
  /** By `historyKey`. */
  listings: ReadonlyMap<string, AgentHistoryListing>
  isLoading: boolean
  error: string | null
  /** What is being done to a conversation, by `conversationId`. */
  activities: ReadonlyMap<string, 'resuming' | 'deleting' | 'vanishing'>
}

/** The past conversations that the sidebar lists. */
export const pastConversations = featureStore<HistoryState>(() => ({
  scope: 'workspace',
  limit: FILE_SIDEBAR_HISTORY_PAGE_SIZE,
  listings: new Map(),
  isLoading: false,
  error: null,
  activities: new Map(),
}))

/**
 * Identity of the newest read. Undefined after `forgetHistory`, so that a read still under way
 * matches nothing.
 */
let latestRead: object | undefined

export function conversationId({ provider, sessionId }: AgentHistoryEntry): string {
  return `${provider}:${sessionId}`
}

/** Without a worktree, its scope gives way to the workspace's. */
export function shownScope(state: ShellState, chosen: SidebarScope): SidebarScope {
  return chosen === 'worktree' && !inspectedWorktree(state) ? 'workspace' : chosen
}

/**
 * Null without a root. The limit is no part of the key: a longer listing replaces the shorter one
 * of the same place.
 */
export function historyKey(state: ShellState, chosen: SidebarScope): string | null {
  const root = worktrees(state)?.repositoryPath || diffBasePath(state)
  return root && [state.selectedWorkspaceId, root, ...scopeWords(state, chosen)].join('\0')
}

/** Shows the loading mark while it reads. */
export function loadHistory(): Promise<void> {
  pastConversations.setState({ isLoading: true, error: null })
  return readHistory()
}

export async function readHistory(): Promise<void> {
  const state = shell.getState()
  const { scope, limit } = pastConversations.getState()
  const key = historyKey(state, scope)
  const read = {}
  latestRead = read
  try {
    // Leaving here still passes through `finally`, which takes back the loading mark that
    // `loadHistory` has set.
    if (!key || !state.selectedWorkspaceId || state.connectionState !== 'connected') return
    const listing = await listAgentHistoryCached(
      state.selectedWorkspaceId,
      limit,
      ...scopeWords(state, scope),
      true,
    )
    // A newer read or `forgetHistory` has come in between; storing now would bring back outdated
    // state.
    if (latestRead !== read) return
    pastConversations.setState(({ listings }) => ({
      listings: setBoundedLru(listings, key, listing, FILE_SIDEBAR_HISTORY_CACHE_SIZE),
      error: null,
    }))
  } catch (failure) {
    if (latestRead !== read || failure instanceof SupersededRequestError) return
    pastConversations.setState({ error: shownErrorMessage(failure) })
  } finally {
    if (latestRead === read) pastConversations.setState({ isLoading: false })
  }
}

/**
 * Reads the whole longer listing again instead of appending a page: 50 becomes 100, and the limit
 * stops at 500.
 */
export function loadMoreHistory(): Promise<void> {
  pastConversations.setState(({ limit }) => ({
    limit: Math.min(limit + FILE_SIDEBAR_HISTORY_PAGE_SIZE, MOST_LISTED_CONVERSATIONS),
  }))
  return loadHistory()
}

/** A tab that is not shown reads when it is entered. */
export async function refreshHistory(): Promise<void> {
  const state = shell.getState()
  const shownKey = historyKey(state, pastConversations.getState().scope)
  // Listings of other scopes and places are dropped, as only the shown one is read again. With a
  // null key none is kept.
  pastConversations.setState(({ listings }) => ({
    listings: new Map([...listings].filter(([key]) => key === shownKey)),
  }))
  if (state.preferences.fileSidebarSection === 'history') await loadHistory()
}

export function forgetHistory(): void {
  latestRead = undefined
  pastConversations.setState(pastConversations.getInitialState())
}

/**
 * The `!` rests on `shownScope`, which lets 'worktree' through only when there is an inspected
 * worktree.
 */
function scopeWords(state: ShellState, chosen: SidebarScope): [scope: SidebarScope, worktreePath: string] {
  const scope = shownScope(state, chosen)
  return [scope, scope === 'worktree' ? inspectedWorktree(state)!.path : '']
}
