import type { PromptDraft } from '../../domain/agents/prompt-draft'
import { fieldsOf } from '../../domain/plain-record'
import { numberValue } from '../state/value-readers'

/** What is known of a user's typing in a terminal. The session keeper keeps it, since that terminal outlives the service. */
export interface UserTyping {
  /** What they have begun, at a prompt or ahead of it. */
  begun: PromptDraft
  /** The command that may have read some of that: it still runs, or the shell has prompted since. */
  reader?: 'running' | 'ended'
  /** The shell tells of every prompt. */
  isTelling: boolean
  /** Nothing runs there that they have started or typed into. */
  isWithoutUser: boolean
}

export function readUserTyping(note: string): UserTyping {
  const { begun, reader, isTelling, isWithoutUser } = fieldsOf(note === '' ? undefined : JSON.parse(note))
  const { length, earlierLines, stepsBack, isPasting, lastLetter, isCursorBack, canUndo } = fieldsOf(begun)
  return {
    begun: {
      length: numberValue(length),
      earlierLines: numberValue(earlierLines),
      stepsBack: numberValue(stepsBack),
      isPasting: isPasting === true,
      lastLetter: typeof lastLetter === 'string' ? lastLetter : undefined,
      isCursorBack: isCursorBack === true,
      canUndo: canUndo === true,
    },
    reader: reader === 'running' || reader === 'ended' ? reader : undefined,
    isTelling: isTelling === true,
    isWithoutUser: isWithoutUser === true,
  }
}
