/*
 * Answers a read from a request under way or from a listing less than a second old, and otherwise
 * asks the given reader. Workspace, scope and path together have one state object. A read counts
 * as current only while that object is in the map, so removing it makes the reads that wait on its
 * request fail.
 */
import type { AgentHistoryListing, AgentHistoryScope } from './agent-history'

const AGENT_HISTORY_CACHE_MS = 1000
const AGENT_HISTORY_CACHE_SCOPES = 16

/** Ends a read whose answer would be out of date. Callers pass it over. */
export class SupersededRequestError extends Error {
  constructor() {
    super('The request was superseded.')
  }
}

type Read = (
  workspaceId: string,
  limit: number,
  scope: AgentHistoryScope,
  worktreePath: string,
) => Promise<AgentHistoryListing>

interface ScopeState {
  active?: { limit: number; request: Promise<AgentHistoryListing> }
  cached?: { limit: number; listing: AgentHistoryListing; receivedAt: number }
}

/** Lets the views that show the same conversations at the same moment share one request. */
export class AgentHistoryCache {
  /** The one used last stands last. */
  private readonly scopes = new Map<string, ScopeState>()

  constructor(
    private readonly read: Read,
    private readonly now: () => number,
  ) {}

  async list(
    workspaceId: string,
    limit: number,
    scope: AgentHistoryScope,
    worktreePath: string,
    force = false,
  ): Promise<AgentHistoryListing> {
    // The NUL after the workspace lets `invalidate` find keys by prefix: `a` does not match those
    // of `ab`.
    const key = [workspaceId, scope, worktreePath].join('\0')
    const state = this.scopes.get(key) ?? {}
    // A Map keeps the order of insertion, so putting the state back moves it to the end.
    this.scopes.delete(key)
    this.scopes.set(key, state)
    const requireCurrent = () => {
      if (this.scopes.get(key) !== state) throw new SupersededRequestError()
    }

    // A request for fewer entries is waited out, and its failure left to those who asked for it.
    // Another waiter may have begun a new one meanwhile, hence the loop.
    while (state.active && state.active.limit < limit) {
      await state.active.request.catch(() => {})
      requireCurrent()
    }
    if (state.active) return cut(await state.active.request, limit)
    const { cached } = state
    if (
      !force &&
      cached &&
      cached.limit >= limit &&
      this.now() - cached.receivedAt < AGENT_HISTORY_CACHE_MS
    ) {
      return cut(cached.listing, limit)
    }

    const request = this.read(workspaceId, limit, scope, worktreePath)
      .then(listing => {
        // Comes before the store, so that an outdated listing is neither kept nor handed to those
        // who share the request.
        requireCurrent()
        state.cached = { limit, listing, receivedAt: this.now() }
        return listing
      })
      .finally(() => {
        state.active = undefined
        this.dropIdleScopes()
      })
    // Nothing is awaited between the last check and here, so two reads cannot both start a
    // request.
    state.active = { limit, request }
    return request
  }

  /** Forgets what is known of one workspace, or of all. */
  invalidate(workspaceId?: string): void {
    for (const key of this.scopes.keys()) {
      if (workspaceId === undefined || key.startsWith(`${workspaceId}\0`)) this.scopes.delete(key)
    }
  }

  private dropIdleScopes(): void {
    // Runs from the scope unused for longest. Those with a request stay, so there can be more than
    // 16 for a while.
    for (const [key, { active }] of this.scopes) {
      if (this.scopes.size > AGENT_HISTORY_CACHE_SCOPES && !active) this.scopes.delete(key)
    }
  }
}

function cut({ entries, hasMore }: AgentHistoryListing, limit: number): AgentHistoryListing {
  return { entries: entries.slice(0, limit), hasMore: hasMore || entries.length > limit }
}
