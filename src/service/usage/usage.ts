import { setTimeout as sleep } from 'node:timers/promises'
import { AGENT_CATALOG } from '../../domain/agents/agent-catalog'
import { errorMessage } from '../../domain/error-message'
import { shareReads } from '../../domain/share-reads'
import type { UsageSnapshot } from '../../domain/usage/usage-records'
import type { AgentPrograms } from '../agent-commands/agent-programs'
import type { RunOpenCode } from '../agent-history/readers/opencode'
import { Thread } from '../threads/thread'
import type { HeardLimits } from './heard-limits'
import { openCodeUsage } from './opencode-usage'
import type { UsageCalls } from './usage-thread'
import usageThread from './usage-thread?thread'

/** A window that asks would rather have an early answer, and asks again while the first scan runs. */
const PATIENCE_MS = 2000

/** What the agents of this machine have used, and what is left of their limits. */
export class Usage {
  private readonly thread = new Thread<UsageCalls>(usageThread)
  private readonly catchUp = shareReads(async () => {
    await this.thread.call('catchUp', this.home, this.indexPath)
    if (!this.hasIndex) void this.keepIndex()
  })
  private readonly catchUpOpenCode: () => Promise<void>
  private installed: string[] = []
  private hasIndex = false

  constructor(
    private readonly home: string,
    private readonly indexPath: string,
    private readonly programs: AgentPrograms,
    runOpenCode: RunOpenCode,
    private readonly heardLimits: HeardLimits,
  ) {
    const openCode = openCodeUsage(home, runOpenCode)
    let noted = ''
    this.catchUpOpenCode = async () => {
      const answers = await openCode.recent()
      if (answers !== noted) await this.thread.call('noteOpenCode', answers)
      noted = answers
    }
  }

  async snapshot(rangeDays: number, reads: 'what is new' | 'everything'): Promise<UsageSnapshot> {
    const aside = Promise.all([this.findInstalled(), this.catchUpOpenCode()])
    if (reads === 'everything') {
      await Promise.all([aside, this.thread.call('readAnew', this.home, this.indexPath)])
    } else {
      await Promise.race([Promise.all([aside, this.catchUp()]), sleep(PATIENCE_MS)])
    }
    const kinds = AGENT_CATALOG.map(({ kind }) => kind)
    const snapshot = await this.thread.call('summarise', rangeDays, kinds, this.heardLimits.latest)
    const providers = snapshot.providers.filter(
      ({ kind, summary, limitWindows }) =>
        summary || limitWindows.length > 0 || this.installed.includes(kind),
    )
    return { ...snapshot, providers }
  }

  async close(): Promise<void> {
    if (this.hasIndex) await this.keepIndex()
    this.thread.end()
  }

  /** The next service then reads only what is new. After a crash that is what came since the first scan of this one. */
  private async keepIndex(): Promise<void> {
    this.hasIndex = true
    try {
      await this.thread.call('writeIndex')
    } catch (error) {
      console.error('Cannot keep what was read of usage:', errorMessage(error))
    }
  }

  private async findInstalled(): Promise<void> {
    try {
      this.installed = await this.programs.installed(AGENT_CATALOG.map(({ kind }) => kind))
    } catch (error) {
      // The agents that have transcripts are still worth showing.
      console.error('Cannot tell which agents are installed:', errorMessage(error))
    }
  }
}
