import type { ShellState } from '../state/shell-state'

/** In pixels, as `--row` is in the style sheets: for long lists, which reckon with it. */
export function rowHeight({ preferences }: Pick<ShellState, 'preferences'>): number {
  return Math.max(28, preferences.uiFontSize * 2)
}
