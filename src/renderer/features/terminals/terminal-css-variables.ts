/*
 * Copies the font settings and the theme's background into CSS variables on the host element,
 * where the styles of its descendants can read them.
 */
import type { AppPreferences } from '../../../domain/preferences/app-preferences'
import { TERMINAL_THEMES, type TerminalThemeName } from '../../../domain/terminals/terminal-themes'

/** What a pane's style sheet takes from the terminal's font and theme. */
export function applyTerminalCssVariables(
  host: HTMLElement,
  { terminalFontFamily, terminalFontSize, terminalLineHeight }: AppPreferences,
  themeName: TerminalThemeName,
): void {
  host.style.setProperty('--terminal-font-family', terminalFontFamily)
  // A size of 14 becomes "14px", while a line height of 1.2 stays "1.2", without a unit.
  host.style.setProperty('--terminal-font-size', `${terminalFontSize}px`)
  host.style.setProperty('--terminal-line-height', String(terminalLineHeight))
  host.style.setProperty('--terminal-background', TERMINAL_THEMES[themeName].background)
}
