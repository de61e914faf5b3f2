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
  opencode: /^[^┃]*\n *┃ *\n *┃ *(Ask anything.*)?\n *┃ *$/,
  pi: /\n─+ *\n *\n─/,
}

/**
 * The same on the whole screen, for agents that leave the cursor below it while their terminal has not the focus. The
 * prompt is the last frame of its kind, and a program that gets the keys in its place is marked.
 */
const EMPTY_PROMPTS_ON_SCREEN: Record<string, RegExp> = {
  gemini:
    /^(?!.*(?:to unfocus\)|\(Focused\))).*▄ *\n ?[>*]\s*(?:Type\s+your\s+message\s+or\s+@path\/to\/file *)?\n ?▀[^▄]*$/s,
}

/** Whether the prompt of agents of this kind can be told from all else. */
export function hasKnownPrompt(kind: string): boolean {
  return kind in EMPTY_PROMPTS || kind in EMPTY_PROMPTS_ON_SCREEN
}

/** Whether an agent's screen shows its prompt, with nothing in it. */
export function showsEmptyPrompt(kind: string, { lines, cursor }: TerminalGrid): boolean {
  if (!cursor) return false
  const rows = lines.map(textWithoutHints)
  const around = rows.slice(Math.max(0, cursor.row - 2), cursor.row + 2)
  const isShown = (prompt: RegExp | undefined, shown: string[]) => prompt?.test(shown.join('\n')) ?? false
  return isShown(EMPTY_PROMPTS[kind], around) || isShown(EMPTY_PROMPTS_ON_SCREEN[kind], rows)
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
