/*
 * Picks from a composition's layout what falls on one row, in the form that the row painter takes.
 * The text offsets of each glyph decide whether it is selected and which format underlines it.
 */
import type {
  CompositionFormat,
  CompositionGlyph,
  CompositionLayout,
  TerminalComposition,
} from './composition-layout'
import type { ComposedCells, ComposedGlyph } from './row-painter'

/** What a composition marks on one of its line's rows: its letters and its caret. */
export function composedCells(
  composition: TerminalComposition,
  { glyphs, caret }: CompositionLayout,
  row: number,
): ComposedCells {
  return {
    glyphs: glyphs.filter(glyph => glyph.row === row).map(glyph => composedGlyph(composition, glyph)),
    caretColumn: caret.row === row ? caret.column : undefined,
  }
}

function composedGlyph(
  { formats, selectionStart, selectionEnd }: TerminalComposition,
  { column, columns, start, end }: CompositionGlyph,
): ComposedGlyph {
  // Both ranges exclude their end, so touching is not enough: a glyph from 2 to 4 overlaps 3 to 5,
  // but not 4 to 6.
  const overlaps = (from: number, to: number) => start < to && from < end
  // A selection may run backwards, hence the sorting. With both ends equal it is a mere caret and
  // marks no glyph.
  const selectedFrom = Math.min(selectionStart, selectionEnd)
  const selectedTo = Math.max(selectionStart, selectionEnd)
  const format = formats.find(({ rangeStart, rangeEnd }) => overlaps(rangeStart, rangeEnd))
  return {
    column,
    columns,
    isSelected: selectedFrom < selectedTo && overlaps(selectedFrom, selectedTo),
    underline: underlineOf(format),
  }
}

/**
 * Text without a format still gets a thin line; it takes an explicit "none" to have no line.
 */
function underlineOf(format: CompositionFormat | undefined): ComposedGlyph['underline'] {
  const { underlineStyle, underlineThickness } = format ?? {}
  if (underlineStyle === 'none' || underlineThickness === 'none') return 'none'
  if (underlineStyle === 'dotted') return 'dotted'
  return underlineThickness === 'thick' ? 'thick' : 'thin'
}
