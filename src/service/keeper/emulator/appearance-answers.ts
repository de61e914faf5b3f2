import type { TerminalAppearance } from '../../../domain/terminals/terminal-requests'
import type { Emulator } from './emulator'

const COLORS = ['foreground', 'background', 'cursor'] as const
const FIRST_COLOR_COMMAND = 10
const COLOR_SCHEME_QUERY = 996

/** Programs choose their colours by the answers. Before the appearance is known they get none. */
export function answerAppearance(
  emulator: Emulator,
  appearance: () => TerminalAppearance | undefined,
  answer: (text: string) => void,
): void {
  COLORS.forEach((_, first) => {
    emulator.onOperatingSystemCommand(FIRST_COLOR_COMMAND + first, data => {
      // Each further value is for the next colour.
      data.split(';').forEach((value, index) => {
        const color = COLORS[first + index]
        const known = appearance()
        if (value !== '?' || !color || !known) return
        answer(`\x1b]${FIRST_COLOR_COMMAND + first + index};${colorText(known[color])}\x1b\\`)
      })
      return true
    })
  })
  emulator.onPrivateStatusQuery(COLOR_SCHEME_QUERY, () => {
    const known = appearance()
    if (known) answer(`\x1b[?997;${known.colorScheme === 'dark' ? 1 : 2}n`)
  })
}

/** Programs expect four digits for each part. */
function colorText(color: number): string {
  const part = (shift: number) => ((color >> shift) & 0xff).toString(16).padStart(2, '0').repeat(2)
  return `rgb:${part(16)}/${part(8)}/${part(0)}`
}
