/*
 * Answers what workflows ask about workspaces and past agent conversations. It keeps no results:
 * each call works from the layout or the conversations as they are then, and hands out just a few
 * fields of each record.
 */
import type { AgentConversationList, WorkflowWorkspaceList } from '../../domain/workflows/workflow-records'
import type { Conversations } from '../agent-history/conversations'
import { invalidArgument } from '../requests/failure'
import type { Layout } from '../workspaces/layout'

const MOST_CONVERSATIONS = 500

/** What workflows can learn about this machine. */
export class MachineContext {
  constructor(
    private readonly layout: Layout,
    private readonly conversations: Conversations,
  ) {}

  workspaces(): WorkflowWorkspaceList {
    return { workspaces: this.layout.record.workspaces.map(({ id, label }) => ({ id, label })) }
  }

  workspaceFolder(label: string): string {
    const found = this.layout.record.workspaces.filter(workspace => workspace.label === label)
    // Labels need not be unique, so two workspaces with the same label are an error rather than a
    // guess.
    if (found.length === 1) return found[0]!.rootPath
    throw invalidArgument(
      found.length === 0
        ? `This machine has no workspace "${label}".`
        : `This machine has several workspaces "${label}". Give the one that you mean another name.`,
    )
  }

  async agentHistory(periodMs: number): Promise<AgentConversationList> {
    const selection = { keys: [], folders: ['/'], outside: [], limit: MOST_CONVERSATIONS }
    const all = await this.conversations.select(Promise.resolve(selection))
    // The period is applied after the selection, so with 500 selected and 20 of them recent
    // enough, 20 come back.
    const since = Date.now() - periodMs
    return {
      conversations: all
        .filter(({ lastActiveAtMs }) => lastActiveAtMs >= since)
        .map(({ provider, sessionId, title, lastActiveAtMs, folder }) => ({
          provider,
          sessionId,
          title,
          lastActiveAt: new Date(lastActiveAtMs).toISOString(),
          folder,
        })),
    }
  }
}
