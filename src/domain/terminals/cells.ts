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

/**
 * Two cells where programs count two or more: for a wide character, and for a grapheme of which a further part needs
 * room, such as the second half of a flag or an Indic vowel sign. Vim would write over the second cell of a ❤️.
 */
export function isWideGrapheme(grapheme: string): boolean {
  const code = grapheme.codePointAt(0) ?? 0
  if (isWideCodePoint(code)) return true
  return grapheme.length > (code > 0xffff ? 2 : 1) && WIDENED.test(grapheme)
}

const WIDENED = /.[^\p{Mn}\p{Me}\p{Cf}]/u

export function isWideCodePoint(code: number): boolean {
  return code >= 0x1100 && (traitsOf(code) & IS_WIDE) !== 0
}

/**
 * Whether the character is a grapheme of its own beside any other such character. Most of what terminals show is,
 * and the segmenter, which costs a hundred times as much, is left for the rest.
 */
export function standsAlone(code: number): boolean {
  return code < 0x300 ? code >= 0x20 : (traitsOf(code) & STANDS_ALONE) !== 0
}

const IS_KNOWN = 1
const IS_WIDE = 2
const STANDS_ALONE = 4
/** By code point, found out when one is first met. */
const traits = new Uint8Array(0x110000)

function traitsOf(code: number): number {
  return traits[code] || learnTraits(code)
}

function learnTraits(code: number): number {
  const character = String.fromCodePoint(code)
  const isAlone = SURELY_ALONE.test(character) || segments(`a${character}${character}a`).length === 4
  traits[code] = IS_KNOWN | (WIDE.test(character) ? IS_WIDE : 0) | (isAlone ? STANDS_ALONE : 0)
  return traits[code]
}

/** Spares the segmenter for what prompts, frames and Chinese are made of. */
const SURELY_ALONE = /[\u2010-\u2027\u2030-\u205e\u2100-\u2bff\ue000-\uf8ff\u3400-\u9fff\uac00-\ud7a3]/

/** The scripts of East Asia, and what is an emoji without being asked to. Half a flag is a letter. */
const WIDE =
  /[\u1100-\u115f\u2329\u232a\u2e80-\u303e\u3040-\ua4cf\ua960-\ua97f\uac00-\ud7a3\uf900-\ufaff\ufe10-\ufe19\ufe30-\ufe6f\uff00-\uff60\uffe0-\uffe6\u{16fe0}-\u{1b2ff}\u{1f200}-\u{1f265}\u{1fa70}-\u{1faff}\u{20000}-\u{3fffd}]|(?!\p{RI})\p{Emoji_Presentation}/u

export function graphemes(text: string): string[] {
  const characters = [...text]
  return characters.every(character => standsAlone(character.codePointAt(0)!)) ? characters : segments(text)
}

/** Made when it is first needed: the first one of a process is slow to make, and a start would wait for it. */
let segmenter: Intl.Segmenter | undefined

function segments(text: string): string[] {
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' })
  return Array.from(segmenter.segment(text), ({ segment }) => segment)
}
