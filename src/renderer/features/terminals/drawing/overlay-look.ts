/*
 * Gives the colours for each kind of marked span. The row painter fills the cells where `fill` is
 * set and draws a line near their bottom where `line` is set, so a kind can have either or both.
 */
import type { TerminalTheme } from '../../../../domain/terminals/terminal-themes'
import type { SpanKind } from './overlay-spans'

/** How marked cells look: filled, underlined or both. */
interface OverlayLook {
  fill?: string
  line?: string
  /**
   * In CSS pixels; the row painter takes 1 when it is absent.
   */
  thickness?: number
}

export function overlayLook(kind: SpanKind, theme: TerminalTheme): OverlayLook {
  const isLight = theme.colorScheme === 'light'
  switch (kind) {
    case 'match':
      return { fill: '#ffe06660' }
    case 'activeMatch':
      return { fill: '#ffad33a8' }
    case 'selection':
      return { fill: theme.selectionBackground }
    case 'link':
      return { line: isLight ? '#315d916b' : '#8aa9cc75' }
    case 'hoveredLink':
      return { fill: isLight ? '#1f5fbf12' : '#82aaf018', line: theme.blue }
    case 'pressedLink':
      return { fill: isLight ? '#1f5fbf2e' : '#82aaf03d', line: theme.blue, thickness: 2 }
  }
}
