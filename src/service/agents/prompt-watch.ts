import { showsAnswerField } from '../../domain/agents/answer-field'
import { showsEmptyPrompt } from '../../domain/agents/empty-prompt'
import {
  EMPTY_PROMPT,
  isPromptEmpty,
  PASTE_START,
  type PromptDraft,
  promptAfter,
} from '../../domain/agents/prompt-draft'
import type { TerminalGrid } from '../../domain/terminals/grid'
import type { AgentRecord } from './agent-record'

/** Agents draw within a tenth of a second, and on a busy machine later. */
const DRAWN_AFTER_MS = 1000
const LONGEST_PAUSE_MS = 60_000

const UNSENT: PromptDraft = { ...EMPTY_PROMPT, earlierLines: 1 }

export type Typist = 'user' | 'agent'

type Seen = Pick<AgentRecord, 'hasDraft' | 'hasAnswerField'>

/**
 * Decides an agent's `hasDraft` and `hasAnswerField`. Any key may leave something in a prompt: Escape can put back what
 * was sent, and Enter may only choose a file. So a prompt counts as empty once it is seen to be, some time after the
 * last key.
 */
export class PromptWatch {
  /** Who has typed there last. */
  typist: Typist = 'user'
  /** What was seen last, and the keys since. It decides where the prompt cannot be seen. */
  private typed = EMPTY_PROMPT
  private isReadable = false
  private timer: NodeJS.Timeout | undefined

  constructor(
    private readonly agent: AgentRecord,
    private readonly readScreen: () => Promise<TerminalGrid>,
    private readonly isBeingStopped: () => boolean,
    private readonly changed: () => void,
  ) {
    if (agent.hasDraft) this.typed = UNSENT
    this.lookSoon()
  }

  noteKeys(keys: string, typist: Typist): void {
    const isAsking = this.agent.state === 'NEEDS_ACTION'
    const isForPrompt = !isAsking || this.isReadable
    if (isForPrompt) this.typist = typist
    // Keys answer the question. But Claude Code puts a text that is pasted then into the prompt behind it.
    if (!isAsking || (isForPrompt && keys.includes(PASTE_START))) this.typed = promptAfter(this.typed, keys)
    // They may also lead to the next question.
    this.tell({ hasDraft: this.agent.hasDraft || isForPrompt, hasAnswerField: false })
    this.lookSoon()
  }

  /**
   * Looks again and again while something stands there, or asks: an agent may have been slow to draw, and the mouse can
   * lead to its next question.
   */
  lookSoon(pauseMs = DRAWN_AFTER_MS): void {
    clearTimeout(this.timer)
    const timer = setTimeout(async () => {
      const seen = await this.look().catch((error): Seen => {
        console.error(`Cannot see the prompt of ${this.agent.kind}:`, error)
        return this.agent
      })
      if (timer !== this.timer) return
      this.tell(seen)
      const isAsking = this.agent.state === 'NEEDS_ACTION'
      if (seen.hasDraft || isAsking) this.lookSoon(Math.min(pauseMs * 2, LONGEST_PAUSE_MS))
    }, pauseMs)
    this.timer = timer
  }

  close(): void {
    clearTimeout(this.timer)
    this.timer = undefined
  }

  private async look(): Promise<Seen> {
    if (this.isBeingStopped()) return { hasDraft: true, hasAnswerField: false }
    const { kind, state } = this.agent
    const screen = await this.readScreen()
    if (showsEmptyPrompt(kind, screen)) {
      this.isReadable = true
      this.typed = EMPTY_PROMPT
      return { hasDraft: false, hasAnswerField: false }
    }
    // Behind a question, or the shell that has suspended the agent, its prompt is as it was.
    if (this.isReadable && state !== 'NEEDS_ACTION' && state !== 'UNKNOWN') this.typed = UNSENT
    return { hasDraft: !isPromptEmpty(this.typed), hasAnswerField: showsAnswerField(kind, screen) }
  }

  private tell({ hasDraft, hasAnswerField }: Seen): void {
    const { agent } = this
    if (hasDraft === agent.hasDraft && hasAnswerField === agent.hasAnswerField) return
    Object.assign(agent, { hasDraft, hasAnswerField })
    this.changed()
  }
}
