import type { TerminalGrid, TerminalRow, TerminalRun } from '../terminals/grid'
import { STYLE_FLAGS } from '../terminals/style-flags'

/** The cursor's row and the two above it while nothing stands in an agent's prompt, without faint hints. */
const EMPTY_PROMPTS: Record<string, RegExp> = {
  claude: /\n❯\s*$/,
  // Before its first order, dots of its logo fly about.
  codex: /\n›[\s\u2800-\u28ff]*$/,
  gemini: /\n ?[>*]\s*(Type your message or @path\/to\/file\s*)?$/,
  opencode: /^[^┃]*\n *┃ *\n *┃ *(Ask anything.*)?$/,
  pi: /\n─+ *\n *$/,
}

/** Whether an agent's screen shows its prompt, with nothing in it. */
export function showsEmptyPrompt(kind: string, { lines, cursor }: TerminalGrid): boolean {
  if (!cursor) return false
  const rows = lines.slice(Math.max(0, cursor.row - 2), cursor.row + 1).map(textWithoutHints)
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
