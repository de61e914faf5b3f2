import type { AppPreferences } from '../../../../domain/preferences/app-preferences'
import { shell } from '../../../model/state/shell-store'

/** The size of a cell, and the distance from its top to the text's baseline. */
export interface CellMetrics {
  width: number
  height: number
  baseline: number
}

export function terminalFont(
  { terminalFontFamily, terminalFontSize }: AppPreferences,
  pixelRatio: number,
): string {
  const symbolFont = shell.getState().symbolFont ?? USUAL_SYMBOL_FONTS
  return `${terminalFontSize * pixelRatio}px ${terminalFontFamily}, ${eastAsianFont()}, ${symbolFont}`
}

/** Named, since on Linux the browser searches almost a millisecond for each character that the other fonts lack. */
function eastAsianFont(): string {
  const [language = ''] = document.documentElement.lang.split('-')
  return `Noto Sans Mono CJK ${{ ko: 'KR', zh: 'SC' }[language] ?? 'JP'}`
}

/** Named, since the browser looks into no other font for private characters, from which prompts take their symbols. */
const USUAL_SYMBOL_FONTS = `Symbols Nerd Font Mono, MesloLGS NF, MesloLGS Nerd Font Mono, Hack Nerd Font Mono,
  JetBrainsMono Nerd Font Mono, FiraCode Nerd Font Mono, PowerlineSymbols`

/** In device pixels. A row is a whole number of them high, so that rows can be painted and moved one by one. */
export function measureCellMetrics(
  context: CanvasRenderingContext2D,
  preferences: AppPreferences,
  pixelRatio: number,
): CellMetrics {
  context.font = terminalFont(preferences, pixelRatio)
  const letter = context.measureText('M')
  const { terminalFontSize, terminalLineHeight } = preferences
  const height = Math.max(1, Math.round(terminalFontSize * terminalLineHeight * pixelRatio))
  const centred = (height + letter.actualBoundingBoxAscent - letter.actualBoundingBoxDescent) / 2
  // In low rows, letters that reach below the baseline would be cut off.
  const lowest = height - context.measureText('gjpqy').actualBoundingBoxDescent
  return { width: Math.max(1, letter.width), height, baseline: Math.floor(Math.min(centred, lowest)) }
}

/** The grid that fits into a box, or undefined for a box without room for one cell. */
export function proposeGridSize(
  box: { width: number; height: number },
  cell: CellMetrics,
): { columns: number; rows: number } | undefined {
  if (box.width < cell.width || box.height < cell.height) return undefined
  return {
    columns: Math.max(2, Math.floor(box.width / cell.width)),
    rows: Math.floor(box.height / cell.height),
  }
}
