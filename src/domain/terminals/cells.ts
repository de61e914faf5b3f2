import type { TerminalGrid, TerminalRow, TerminalStyle } from './grid'

/** A grapheme and the cells that it takes, counted from the start of its text. */
export interface GraphemeCell {
  text: string
  column: number
  columns: 1 | 2
}

export interface Cell {
  text: string
  columns: 1 | 2
  style: TerminalStyle
}

export const DEFAULT_CELL_STYLE: TerminalStyle = {
  foreground: 0,
  background: 0,
  foregroundDefault: true,
  backgroundDefault: true,
  flags: 0,
  underline: 0,
}

/** The cells of one row of a grid, blank ones included. */
export function rowCells(grid: Pick<TerminalGrid, 'columns' | 'lines'>, row: number): Cell[] {
  const placed: (Cell | undefined)[] = []
  for (const run of grid.lines[row]?.runs ?? []) {
    for (const { text, column, columns } of graphemeCells(run.text)) {
      if (run.column + column < grid.columns)
        placed[run.column + column] = { text, columns, style: run.style }
    }
  }
  const cells: Cell[] = []
  for (let column = 0; column < grid.columns; ) {
    const cell = placed[column] ?? { text: ' ', columns: 1, style: DEFAULT_CELL_STYLE }
    cells.push(cell)
    column += cell.columns
  }
  return cells
}

/** The first grapheme whose cells cover the column, with its first column and its style's flags. */
export function glyphAtColumn(
  row: TerminalRow,
  column: number,
): { text: string; column: number; flags: number } | undefined {
  for (const run of row.runs) {
    for (const cell of graphemeCells(run.text)) {
      const first = run.column + cell.column
      if (first <= column && column < first + cell.columns) {
        return { text: cell.text, column: first, flags: run.style.flags }
      }
    }
  }
  return undefined
}

export function textColumns(text: string): number {
  let columns = 0
  for (const grapheme of graphemes(text)) columns += isWideGrapheme(grapheme) ? 2 : 1
  return columns
}

export function graphemeCells(text: string): GraphemeCell[] {
  let column = 0
  return graphemes(text).map(grapheme => {
    const columns = isWideGrapheme(grapheme) ? 2 : 1
    column += columns
    return { text: grapheme, column: column - columns, columns }
  })
}

/** Only the first code point decides: what follows it in the grapheme changes no width. */
export function isWideGrapheme(grapheme: string): boolean {
  return isWideCodePoint(grapheme.codePointAt(0) ?? 0)
}

export function isWideCodePoint(code: number): boolean {
  if (code < 0x1100) return false
  return (
    code <= 0x115f ||
    code === 0x2329 ||
    code === 0x232a ||
    (code >= 0x2e80 && code <= 0xa4cf && code !== 0x303f) ||
    (code >= 0xac00 && code <= 0xd7a3) ||
    (code >= 0xf900 && code <= 0xfaff) ||
    (code >= 0xfe10 && code <= 0xfe19) ||
    (code >= 0xfe30 && code <= 0xfe6f) ||
    (code >= 0xff00 && code <= 0xff60) ||
    (code >= 0xffe0 && code <= 0xffe6) ||
    (code >= 0x1f300 && code <= 0x1faff) ||
    (code >= 0x20000 && code <= 0x3fffd)
  )
}

/**
 * Whether the character is a grapheme of its own beside any other such character. Most of what terminals show is,
 * and the segmenter, which costs a hundred times as much, is left for the rest.
 */
export function standsAlone(code: number): boolean {
  return (
    (code >= 0x20 && code <= 0x7e) ||
    (code >= 0xa1 && code <= 0x2ff && code !== 0xad) ||
    (code >= 0x2010 && code <= 0x2027) ||
    (code >= 0x2030 && code <= 0x205e) ||
    (code >= 0x2070 && code <= 0x20cf) ||
    (code >= 0x2100 && code <= 0x2bff) ||
    (code >= 0x3041 && code <= 0x3096) ||
    (code >= 0x30a1 && code <= 0x30fe) ||
    (code >= 0x3400 && code <= 0x9fff) ||
    (code >= 0xac00 && code <= 0xd7a3)
  )
}

/** Made when it is first needed: the first one of a process is slow to make, and a start would wait for it. */
let segmenter: Intl.Segmenter | undefined

export function graphemes(text: string): string[] {
  for (let index = 0; index < text.length; index++) {
    if (!standsAlone(text.charCodeAt(index))) {
      segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' })
      return Array.from(segmenter.segment(text), ({ segment }) => segment)
    }
  }
  return text.split('')
}
