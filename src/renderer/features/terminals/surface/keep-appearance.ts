import { shallow } from 'zustand/vanilla/shallow'
import {
  TERMINAL_THEMES,
  terminalAppearance,
  terminalAppearanceKey,
} from '../../../../domain/terminals/terminal-themes'
import { shell } from '../../../model/state/shell-store'
import type { TerminalRenderer } from '../drawing/terminal-renderer'
import { applyTerminalCssVariables } from '../terminal-css-variables'

interface AppearanceTarget {
  onMetricsChange(): void
  onError(error: unknown): void
}

/** Draws a pane as the user has chosen, and tells the terminal of the colours, for programs that ask. */
export function keepAppearance(
  paneId: string,
  host: HTMLElement,
  renderer: TerminalRenderer,
  { onMetricsChange, onError }: AppearanceTarget,
): () => void {
  let sentKey: string | undefined
  return shell.subscribe(
    // Each change paints every row anew, and other preferences change while the edge of a sidebar is dragged.
    ({ preferences, theme, symbolFont }) => [
      theme,
      symbolFont,
      // Decides the font for Chinese, Japanese and Korean.
      document.documentElement.lang,
      preferences.appScale,
      preferences.terminalFontFamily,
      preferences.terminalFontSize,
      preferences.terminalLineHeight,
      preferences.terminalCursorStyle,
    ],
    () => {
      const { preferences, theme } = shell.getState()
      applyTerminalCssVariables(host, preferences, theme)
      if (renderer.updateAppearance(preferences, TERMINAL_THEMES[theme])) onMetricsChange()
      const key = terminalAppearanceKey(preferences, theme)
      if (key === sentKey) return
      sentKey = key
      quilfen.configureTerminalAppearance(paneId, terminalAppearance(preferences, theme)).catch(onError)
    },
    { equalityFn: shallow, fireImmediately: true },
  )
}
