import type { TerminalGrid, TerminalRow, TerminalRun } from '../terminals/grid'
import { STYLE_FLAGS } from '../terminals/style-flags'

/**
 * The cursor's row, the two above it and the one below, while nothing stands in an agent's prompt, without faint hints.
 * Each ends with what closes the prompt: the cursor can stand in an empty first line.
 */
const EMPTY_PROMPTS: Record<string, RegExp> = {
  claude: /\n❯[^\S\n]*\n─/,
  // Before its first order, dots of its logo fly about.
  codex: /\n›[ \u2800-\u28ff]*\n[─ \u2800-\u28ff]*$/,
  gemini: /\n ?[>*] *(Type your message or @path\/to\/file *)?\n ?▀/,
  opencode: /^[^┃]*\n *┃ *\n *┃ *(Ask anything.*)?\n *┃ *$/,
  pi: /\n─+ *\n *\n─/,
}

/** Whether an agent's screen shows its prompt, with nothing in it. */
export function showsEmptyPrompt(kind: string, { lines, cursor }: TerminalGrid): boolean {
  if (!cursor) return false
  const rows = lines.slice(Math.max(0, cursor.row - 2), cursor.row + 2).map(textWithoutHints)
  return EMPTY_PROMPTS[kind]?.test(rows.join('\n')) ?? false
}

/** Some agents draw the cursor themselves, on the first letter of a hint. */
function textWithoutHints({ runs }: TerminalRow): string {
  return runs
    .filter((run, index) => !has(run, 'faint') && !(has(run, 'inverse') && has(runs[index + 1], 'faint')))
    .map(({ text }) => text)
    .join('')
}

function has(run: TerminalRun | undefined, flag: keyof typeof STYLE_FLAGS): boolean {
  return run !== undefined && (run.style.flags & STYLE_FLAGS[flag]) !== 0
}
