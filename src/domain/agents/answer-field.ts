import type { TerminalGrid } from '../terminals/grid'
import { rowText } from '../terminals/row-text'

/** The last rows of a question that offers to be answered in words. They take a paste, whichever choice is marked. */
const ANSWER_FIELDS: Record<string, RegExp> = {
  claude: /^[ ❯]*\d+\. (\[ \] )?Type something.*\n( *Submit *\n)?.*esc to cancel/m,
  gemini: /^│[ ●]*\d+\. +Enter a custom value.*\n.*Esc to cancel/m,
}

/** Whether an agent's screen shows a question that takes a text. In any other, Enter chooses what is marked. */
export function showsAnswerField(kind: string, { lines }: TerminalGrid): boolean {
  const rows = lines.map(rowText).filter(row => /\w/.test(row))
  return ANSWER_FIELDS[kind]?.test(rows.slice(-3).join('\n')) ?? false
}
