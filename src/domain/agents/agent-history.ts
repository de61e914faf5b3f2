/**
 * Describes the conversations that a history listing holds. The cache cuts listings to the limit
 * of each read, and `hasMore` then also covers the entries cut off.
 */
export interface AgentHistoryEntry {
  provider: string
  sessionId: string
  title: string
  lastPrompt: string
  lastMessage: string
  lastActiveAt: string
  worktreePath: string
  worktreeBranch: string
  resumeAvailable: boolean
  current: boolean
  workspaceId: string
  activeWorkspaceId: string
  activeSessionTabId: string
}

export interface AgentHistoryListing {
  entries: AgentHistoryEntry[]
  hasMore: boolean
}

export type AgentHistoryScope = 'workspace' | 'repository' | 'worktree' | 'temporary'
