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

const UNSENT: PromptDraft = { ...EMPTY_PROMPT, hasEarlierLines: true }

export type Typist = 'user' | 'agent'

/**
 * Decides an agent's `hasDraft`. Any key may leave something in a prompt: Escape can put back what was sent, and
 * Enter may only choose a file. So a prompt counts as empty once it is seen to be, some time after the last key.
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
    if (isAsking && !this.isReadable) return
    this.typist = typist
    // Keys answer the question. But Claude Code puts a text that is pasted then into the prompt behind it.
    if (!isAsking || keys.includes(PASTE_START)) this.typed = promptAfter(this.typed, keys)
    this.setHasDraft(true)
    this.lookSoon()
  }

  /** Looks again and again while something stands there: an agent may have been slow to draw. */
  lookSoon(pauseMs = DRAWN_AFTER_MS): void {
    clearTimeout(this.timer)
    const timer = setTimeout(async () => {
      const hasDraft = await this.look().catch(error => {
        console.error(`Cannot see the prompt of ${this.agent.kind}:`, error)
        return this.agent.hasDraft
      })
      if (timer !== this.timer) return
      this.setHasDraft(hasDraft)
      if (hasDraft) this.lookSoon(Math.min(pauseMs * 2, LONGEST_PAUSE_MS))
    }, pauseMs)
    this.timer = timer
  }

  close(): void {
    clearTimeout(this.timer)
    this.timer = undefined
  }

  private async look(): Promise<boolean> {
    if (this.isBeingStopped()) return true
    const { kind, state } = this.agent
    if (showsEmptyPrompt(kind, await this.readScreen())) {
      this.isReadable = true
      this.typed = EMPTY_PROMPT
      return false
    }
    // Behind a question, or the shell that has suspended the agent, its prompt is as it was.
    if (this.isReadable && state !== 'NEEDS_ACTION' && state !== 'UNKNOWN') this.typed = UNSENT
    return !isPromptEmpty(this.typed)
  }

  private setHasDraft(hasDraft: boolean): void {
    if (hasDraft === this.agent.hasDraft) return
    this.agent.hasDraft = hasDraft
    this.changed()
  }
}
