import type { AgentSettings } from '../../domain/agents/agent-settings'
import type { AgentPrograms } from '../agent-commands/agent-programs'
import { invalidArgument } from '../requests/failure'
import type { StateFile } from '../state/state-file'
import { Thread } from '../threads/thread'
import type { WorkflowConversations } from '../workflows/workflow-conversations'
import { type Conversation, type Selection, selectConversations } from './conversation'
import { type OpenCodeDatabase, openCodeConversations, type RunOpenCode } from './readers/opencode'
import type { TranscriptCalls } from './transcript-thread'
import transcriptThread from './transcript-thread?thread'

/** The conversations that the agents on this machine have stored with people. */
export class Conversations {
  private readonly transcripts = new Thread<TranscriptCalls>(transcriptThread)
  private readonly openCode: OpenCodeDatabase<Conversation[]>

  constructor(
    private readonly home: string,
    private readonly programs: AgentPrograms,
    private readonly settings: StateFile<AgentSettings>,
    private readonly runOpenCode: RunOpenCode,
    private readonly ofWorkflows: WorkflowConversations,
  ) {
    this.openCode = openCodeConversations(home, runOpenCode)
  }

  /** The files are read while the selection is still being worked out, which may take a run of Git. */
  async select(coming: Promise<Selection>): Promise<Conversation[]> {
    const [selected, ofOpenCode] = await Promise.all([
      coming,
      this.openCode.recent(),
      this.transcripts.call('catchUp', this.home),
    ])
    const selection = { ...selected, except: [...(selected.except ?? []), ...this.ofWorkflows.keys] }
    const ofOthers = await this.transcripts.call('select', selection)
    return selectConversations([...ofOthers, ...ofOpenCode], selection)
  }

  /** Conversations that began in this very folder, also when nothing was said in them yet. */
  async inFolder(provider: string, folder: string): Promise<Conversation[]> {
    if (provider !== 'opencode') return this.transcripts.call('inFolder', this.home, provider, folder)
    return (await this.openCode.fresh()).filter(conversation => conversation.folder === folder)
  }

  /** Codex and OpenCode also keep a conversation in databases, which only their own commands may change. */
  async delete(provider: string, sessionId: string): Promise<void> {
    if (provider === 'codex') {
      await this.programs.run('codex', this.settings.value.codexResumeCommand, [
        'delete',
        '--force',
        sessionId,
      ])
    } else if (provider === 'opencode') {
      await this.runOpenCode('session', 'delete', sessionId)
      await this.openCode.fresh()
    } else if (!(await this.transcripts.call('delete', this.home, provider, sessionId))) {
      throw invalidArgument('This machine has no such conversation.')
    }
  }

  close(): void {
    this.transcripts.end()
  }
}
