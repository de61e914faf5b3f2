import type { AgentHistoryListing } from '../../../domain/agents/agent-history'
import { conversationTitleKey, titleSignatures } from '../../../domain/agents/conversation-titles'
import { putNewest } from '../../../domain/collections'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'

const TITLE_HISTORY_LIMIT = 100
/** Agents write a title down some time after they have begun to work. */
const LATE_TITLE_DELAY_MS = 5000
/** A machine can name others at each of its answers. */
const MOST_TITLES = 1000

/** What reads a workspace's conversations from its machine. */
export interface HistorySource {
  listAgentHistory(
    workspaceId: string,
    limit: number,
    scope: 'workspace',
    worktreePath: string,
  ): Promise<AgentHistoryListing>
}

interface MachineTitles {
  titles: Map<string, string>
  /** What has been read for each workspace, and whether it is to be read once more. */
  reads: Map<string, { signature: string; lateReadDue: boolean }>
}

/** The titles that agents have given to their conversations, on machines that no window needs to show. */
export class AgentSessionTitles {
  private readonly machines = new Map<string, MachineTitles>()

  /** `onLateReadDue` has the machine's snapshot read again, and with it the titles. */
  constructor(private readonly onLateReadDue: (machineId: string) => void) {}

  titleOf(machineId: string, workspaceId: string, provider: string, sessionId: string): string | undefined {
    return this.machines.get(machineId)?.titles.get(conversationTitleKey(workspaceId, provider, sessionId))
  }

  /** Reads again where a conversation has begun, ended or changed its state. Without an answer, titles stay missing. */
  async update(machineId: string, source: HistorySource, snapshot: ServiceSnapshot): Promise<void> {
    const machine = this.machines.get(machineId) ?? { titles: new Map(), reads: new Map() }
    this.machines.set(machineId, machine)
    const signatures = titleSignatures(snapshot)
    for (const { id } of snapshot.workspaces) {
      const signature = signatures.get(id)
      if (signature) await this.readWorkspace(machineId, machine, source, id, signature)
      else machine.reads.delete(id)
    }
  }

  retainOnly(machineIds: readonly string[]): void {
    for (const id of this.machines.keys()) if (!machineIds.includes(id)) this.machines.delete(id)
  }

  private async readWorkspace(
    machineId: string,
    { titles, reads }: MachineTitles,
    source: HistorySource,
    workspaceId: string,
    signature: string,
  ): Promise<void> {
    const earlier = reads.get(workspaceId)
    const isKnown = earlier?.signature === signature
    if (isKnown && !earlier.lateReadDue) return
    try {
      const { entries } = await source.listAgentHistory(workspaceId, TITLE_HISTORY_LIMIT, 'workspace', '')
      for (const { provider, sessionId, title } of entries) {
        const key = conversationTitleKey(workspaceId, provider, sessionId)
        if (title.trim()) putNewest(titles, key, title, MOST_TITLES)
      }
    } catch {
      reads.delete(workspaceId)
      return
    }
    const read = { signature, lateReadDue: false }
    reads.set(workspaceId, read)
    if (isKnown) return
    setTimeout(() => {
      if (reads.get(workspaceId) !== read) return
      read.lateReadDue = true
      this.onLateReadDue(machineId)
    }, LATE_TITLE_DELAY_MS).unref()
  }
}
