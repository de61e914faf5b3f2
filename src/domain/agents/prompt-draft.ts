import { graphemeCells } from '../terminals/cells'
import type { TerminalGrid } from '../terminals/grid'

/** What stands unsent in the prompt of an agent or a shell, as far as the keys tell. */
export interface PromptDraft {
  /** The characters of its last line. */
  length: number
  earlierLines: number
  /** How far the user has gone back to earlier prompts, one of which then stands there again. */
  stepsBack: number
  isPasting: boolean
  /** The last letter but for blanks, while it surely stands before the cursor. */
  lastLetter: string | undefined
  /** The cursor may have left the end. What it leaves behind it, no Backspace removes. */
  isCursorBack: boolean
  /** Something has stood there since the last Enter. */
  canUndo: boolean
}

export const EMPTY_PROMPT: PromptDraft = {
  length: 0,
  earlierLines: 0,
  stepsBack: 0,
  isPasting: false,
  lastLetter: '',
  isCursorBack: false,
  canUndo: false,
}

export const PASTE_START = '\x1b[200~'
const PASTE_END = '\x1b[201~'

/** Texts, keys that say something of their own, and reports of the mouse and the terminal. */
const PARTS =
  /[^\x00-\x1f\x7f]+|\x1b\[M.{3}|\x1b\[[\d;<=>?]*[ -/]*[@-~]|\x1b\][^\x07\x1b]*(?:\x07|\x1b\\)|\x1bO.|\x1b.?|./gsu

/** Home, the arrow to the left, and Control+A, Control+B and Option+B, which do the same. */
const LEADS_BACK = /^(?:[\x01\x02]|\x1bb|\x1b(?:\[(?:1;\d)?|O)[DH])$/

/** So bash and zsh ask for the rest of a command. */
const CONTINUATION = /^(?:[a-z]+ )*[a-z]*>$/

export function promptAfter(draft: PromptDraft, input: string): PromptDraft {
  return (input.match(PARTS) ?? []).reduce(afterPart, draft)
}

/** Where Enter may only begin the next line of a command, until the shell tells. */
export function linesAfter(draft: PromptDraft, input: string): PromptDraft {
  return (input.match(PARTS) ?? []).reduce(
    (lines, part) => afterPart(lines, part === '\r' ? '\n' : part),
    draft,
  )
}

export function lastLineOf(draft: PromptDraft): PromptDraft {
  return { ...draft, earlierLines: 0 }
}

export function isPromptEmpty({ length, earlierLines, stepsBack }: PromptDraft): boolean {
  return length === 0 && earlierLines === 0 && stepsBack === 0
}

/** Whether a shell may have got any of it, after a program that may have read it. */
export function mayStandInShell(draft: PromptDraft, { lines, cursor }: TerminalGrid): boolean {
  const lastLetter = isPromptEmpty(lastLineOf(draft)) ? '' : draft.lastLetter
  if (lastLetter === undefined || !cursor || cursor.pendingWrap) return true
  const line = lines[cursor.row]!.runs.flatMap(({ column, text }) =>
    graphemeCells(text).flatMap(cell => (column + cell.column < cursor.column ? cell.text : [])),
  )
  const shown = line.join('').trimEnd()
  // The prompt is still to come, or a long line goes on here.
  if (shown === '') return true
  if (draft.earlierLines > 0 && CONTINUATION.test(shown)) return true
  return lastLetter !== '' && shown.endsWith(lastLetter)
}

function afterPart(draft: PromptDraft, part: string): PromptDraft {
  switch (part) {
    case PASTE_START:
      return { ...draft, isPasting: true }
    case PASTE_END:
      return { ...draft, isPasting: false }
    case '\r':
      return draft.isPasting ? withNewLine(draft) : EMPTY_PROMPT
    case '\n':
    case '\x1b\r':
      return withNewLine(draft)
    // Fish can undo this, too.
    case '\x03':
      return { ...EMPTY_PROMPT, canUndo: draft.canUndo }
    // Control+U, which also stands for Command+Backspace.
    case '\x15':
      if (draft.isCursorBack) return { ...draft, lastLetter: undefined }
      return { ...draft, length: 0, stepsBack: 0, lastLetter: '' }
    // Control+E, and the key for the end.
    case '\x05':
    case '\x1b[F':
    case '\x1bOF':
      return { ...draft, isCursorBack: false, lastLetter: undefined }
    case '\x1b[A':
    case '\x1bOA':
      return withEarlierText(draft)
    // Control+_ brings back what was removed.
    case '\x1f':
      return draft.canUndo ? withEarlierText(draft) : draft
    case '\x1b[B':
    case '\x1bOB':
      return { ...draft, stepsBack: Math.max(0, draft.stepsBack - 1), lastLetter: undefined }
    case '\b':
    case '\x7f':
      if (draft.isCursorBack) return { ...draft, lastLetter: undefined }
      return { ...draft, length: Math.max(0, draft.length - 1), lastLetter: undefined }
    case '\x1b':
      return draft
  }
  if (part < ' ') {
    const isCursorBack = draft.isCursorBack || (LEADS_BACK.test(part) && !isPromptEmpty(lastLineOf(draft)))
    return { ...draft, isCursorBack, lastLetter: undefined }
  }
  const letters = [...part]
  const lastLetter = letters.findLast(letter => letter !== ' ') ?? draft.lastLetter
  return { ...draft, length: draft.length + letters.length, lastLetter, canUndo: true }
}

function withEarlierText(draft: PromptDraft): PromptDraft {
  return { ...draft, stepsBack: draft.stepsBack + 1, lastLetter: undefined, canUndo: true }
}

function withNewLine(draft: PromptDraft): PromptDraft {
  return { ...EMPTY_PROMPT, earlierLines: draft.earlierLines + 1, isPasting: draft.isPasting }
}
