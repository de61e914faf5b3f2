/*
 * Draws small terminal screens from a short notation and checks whether showsEmptyPrompt finds an
 * agent's prompt with nothing typed in it. The first table puts the cursor into the prompt; the
 * second puts it below everything, where Gemini CLI is judged by the whole screen. Both tables
 * also turn each screen into one that must not pass.
 */
import { expect, test } from 'vitest'
import type { TerminalGrid, TerminalRow } from '../terminals/grid'
import { STYLE_FLAGS } from '../terminals/style-flags'
import { showsEmptyPrompt } from './empty-prompt'

const RULE = '─'.repeat(40)
/** What closes a prompt. */
const ENDS: Record<string, string> = { claude: RULE, gemini: '▀'.repeat(40), opencode: '  ┃     ', pi: RULE }

/** From the screens of the real agents: the cursor's row, below those before it. [x] is a drawn cursor, {x} faint. */
test.each([
  ['claude', [RULE, '❯ [ ]'], true],
  ['claude', [RULE, '❯ [P]{ress up to edit queued messages}'], true],
  ['claude', [RULE, '❯ Drop everything[ ]'], false],
  ['claude', [RULE, '❯ [x]'], false],
  ['claude', ['❯ one', '  [ ]'], false],
  ['claude', [RULE, '! [ ]'], false],
  ['claude', ['', '  ❯ 1. Default (recommended) ✔  Use the default model'], false],
  ['codex', ['', '› {Ask Codex to do anything}      '], true],
  ['codex', ['⠁   ⠈', '›⠁{Ask Codex to do anything}⡀  ⠈ ⠂'], true],
  ['codex', ['', '› greeting.txt'], false],
  ['codex', ['› one', '  '], false],
  ['codex', ['  GPT-6.3-Astra default · ~/shop', '  Browsing{ · ↑↓/jk ←→/hl · }↵{ rewind}'], false],
  ['gemini', ['▄'.repeat(40), ' > [ ]  Type your message or @path/to/file'], true],
  ['gemini', ['▄'.repeat(40), ' > hello[ ]'], false],
  ['pi', [RULE, '[ ]'], true],
  ['pi', ['one', '[ ]'], false],
  ['opencode', ['', '  ┃     ', '  ┃     '], true],
  ['opencode', ['', '  ┃     ', '  ┃  Ask anything… "What is the tech stack of this project?"'], true],
  ['opencode', ['  ┃  one', '  ┃     ', '  ┃     '], false],
  ['opencode', ['', '  ┃     ', '  ┃  one'], false],
  ['aider', ['', '> '], false],
])('%s shows %j, which is an empty prompt: %s', (kind, rows, expected) => {
  const showsEmpty = (below: string) => {
    // With 'above' at index 0, rows.length is the index of the last given row, which makes that
    // the cursor's row. The column is not read.
    const lines = ['above', ...rows, below].map(rowOf)
    return showsEmptyPrompt(kind, { lines, cursor: { row: rows.length, column: 2 } } as TerminalGrid)
  }
  expect(showsEmpty(ENDS[kind] ?? '')).toBe(expected)
  // Text in place of the closing row stands for a draft that goes on below the cursor, so even the
  // cases expected to be true must fail.
  expect(showsEmpty('  a second line')).toBe(false)
})

/**
 * This hint is not faint, so it survives the filter and the pattern has to know its words, even
 * when a narrow pane wraps them.
 */
const GEMINI_HINT = ' >   Type your message or @path/to/file'

test.each([
  [[], [GEMINI_HINT], true],
  [[], [' >   Type your', '   message or', '   @path/to/file'], true],
  [[], [' > half a draft'], false],
  [[], [' >', '   second line'], false],
  [[], [' !   Type your shell command'], false],
  [['⊷  Shell npm init (Shift+Tab to unfocus)'], [GEMINI_HINT], false],
])(
  'without the focus, Gemini CLI shows %j above %j, which is an empty prompt: %s',
  (above, prompt, expected) => {
    const framed = (rows: string[]) => ['▄'.repeat(40), ...rows, ENDS.gemini!]
    const shows = (...shown: string[]) => {
      const lines = [...shown, '', ''].map(rowOf)
      return showsEmptyPrompt('gemini', { lines, cursor: { row: shown.length, column: 0 } } as TerminalGrid)
    }
    // A sent message in an earlier frame must not hide the empty prompt in the last one.
    expect(shows(...framed([' > sent']), ...above, ...framed(prompt), '  ~/project')).toBe(expected)
    // In the reverse order the last frame holds text, so an empty one further up must not count.
    expect(shows(...framed(prompt), ...framed([' > sent']), '│ ● 1. Allow once')).toBe(false)
  },
)

function rowOf(text: string): TerminalRow {
  // '❯ [P]{ress up}' gives three runs: plain, inverse and faint. The P is dropped with the hint
  // because a faint run follows it, while a lone [x] stays and counts as typed.
  const runs = [...text.matchAll(/\[(.)\]|\{(.+?)\}|[^[{]+/g)].map(([plain, drawn, faint]) => {
    const flags = drawn ? STYLE_FLAGS.inverse : faint ? STYLE_FLAGS.faint : 0
    return { text: drawn ?? faint ?? plain, style: { flags } }
  })
  return { wrapped: false, runs } as unknown as TerminalRow
}
