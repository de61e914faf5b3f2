/*
 * Answers one page of conversations for a scope. The scope becomes a selection of keys and
 * folders, the selected conversations are cut to the page, and each is completed with its owner,
 * its running tab, its branch and whether its folder still exists. The worktree lookup is started
 * once and serves both the selection and the entries. `entryOf` reads `entries` and `present` from
 * the enclosing function, so both must be set before it runs.
 */
import { realpath } from 'node:fs/promises'
import type { AgentHistoryEntry, AgentHistoryListing } from '../../domain/agents/agent-history'
import { containsFilePath } from '../../domain/files/paths'
import { findWorktreeForPath } from '../../domain/git/worktree-context'
import { askDisk } from '../../infrastructure/ask-disk'
import type { Agents } from '../agents/agents'
import { cleanPath } from '../files/clean-path'
import { isFolderThere } from '../files/require-folder'
import { invalidArgument } from '../requests/failure'
import type { Requests } from '../requests/requests'
import type { Layout } from '../workspaces/layout'
import { type Conversation, conversationKey, type Selection } from './conversation'
import type { ConversationOwners } from './conversation-owners'
import type { Conversations } from './conversations'
import { knownWorktrees } from './known-worktrees'

type Wanted = Parameters<Requests['listAgentHistory']>[0]

export async function listHistory(
  { workspaceId, limit, scope, worktreePath }: Wanted,
  layout: Layout,
  agents: Agents,
  conversations: Conversations,
  owners: ConversationOwners,
): Promise<AgentHistoryListing> {
  // Only the temporary scope has no root, which is why the other scopes may use `root!`.
  const root = scope === 'temporary' ? undefined : layout.workspace(workspaceId).rootPath
  const isByOwner = scope === 'temporary' || scope === 'workspace'
  const keys = isByOwner ? keysOf(root === undefined ? '' : workspaceId) : []
  if (scope === 'temporary' && keys.length === 0) return { entries: [], hasMore: false }

  // Not awaited yet, because `selectionOf` waits for it too. It yields an empty list on failure,
  // so trouble with Git does not fail the listing.
  const worktrees = root === undefined ? Promise.resolve([]) : knownWorktrees(root)
  const found = await conversations.select(selectionOf())
  const entries = await worktrees
  const shown = found.slice(0, limit)
  // Conversations often share a folder, so each folder is checked once. The answers keep the order
  // of `folders`, which lets the index pair them.
  const folders = [...new Set(shown.map(({ folder }) => folder))]
  const areThere = await Promise.all(folders.map(isFolderThere))
  const present = new Set(folders.filter((_, index) => areThere[index]))
  return { entries: shown.map(entryOf), hasMore: found.length > limit }

  async function selectionOf(): Promise<Selection> {
    // One more than the page is requested: with a limit of 20, a 21st result is not shown but sets
    // `hasMore`.
    const selection = { keys, folders: [], outside: [], limit: limit + 1 }
    const paths = (await worktrees).map(({ path }) => path)
    switch (scope) {
      case 'temporary':
        return selection
      case 'workspace': {
        // Other workspaces rooted within this one: for /a, a workspace at /a/b goes to `outside`.
        const inside = layout.record.workspaces.filter(
          ({ id, rootPath }) => id !== workspaceId && containsFilePath(root!, rootPath),
        )
        // `except` names what other owners hold, minus `keys`, so a conversation running here
        // stays selectable even if it belongs elsewhere.
        return {
          ...selection,
          folders: await spellingsOf(root!),
          outside: (await Promise.all(inside.map(({ rootPath }) => spellingsOf(rootPath)))).flat(),
          except: owners.assigned().filter(key => !keys.includes(key)),
        }
      }
      case 'repository':
        // The root is added by itself because `paths` is empty without a repository or Git.
        return { ...selection, folders: [...paths, ...(await spellingsOf(root!))] }
      case 'worktree': {
        const folders = await spellingsOf(cleanPath(worktreePath))
        // The wanted worktree must not count as inside itself: for /r with worktrees /r and /r/w,
        // only /r/w is put outside.
        const liesInside = (path: string) =>
          !folders.includes(path) && folders.some(folder => containsFilePath(folder, path))
        return { ...selection, folders, outside: paths.filter(liesInside) }
      }
      default:
        throw invalidArgument(`The scope is unknown: ${scope}`)
    }
  }

  /** Also what runs there and belongs elsewhere: its pane is named after it. */
  function keysOf(owner: string): string[] {
    const running = layout
      .tabsOf(owner)
      .flatMap(tab => layout.panesOf(tab))
      .flatMap(({ agent }) =>
        agent && agent.state !== 'EXITED' ? [conversationKey(agent.kind, agent.sessionId)] : [],
      )
    return [...owners.ownedBy(owner), ...running]
  }

  function entryOf(conversation: Conversation): AgentHistoryEntry {
    const { provider, sessionId, folder, title, lastPrompt, lastMessage } = conversation
    const pane = agents.paneRunning(provider, sessionId)
    const tab = pane && layout.tabWith(pane.id)
    // The branch from the transcript wins over the one its folder has now. Owner and active
    // workspace are separate, as a conversation can run in a workspace that does not own it.
    return {
      provider,
      sessionId,
      title,
      lastPrompt,
      lastMessage,
      lastActiveAt: new Date(conversation.lastActiveAtMs).toISOString(),
      worktreePath: folder,
      worktreeBranch: conversation.branch || (findWorktreeForPath({ entries }, folder)?.branch ?? ''),
      resumeAvailable: present.has(folder),
      current: tab !== undefined,
      workspaceId: owners.of(conversationKey(provider, sessionId)) ?? '',
      activeWorkspaceId: tab?.workspaceId ?? '',
      activeSessionTabId: tab?.id ?? '',
    }
  }
}

/** Agents write their folder down with its links resolved. */
async function spellingsOf(folder: string): Promise<string[]> {
  // Falls back to the given spelling if the path cannot be resolved, so the two may be equal.
  return [folder, await askDisk(folder, () => realpath(folder)).catch(() => folder)]
}
