import type { CompositionGlyph, CompositionLayout, TerminalComposition } from './composition-layout'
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
  const overlaps = (from: number, to: number) => start < to && from < end
  const selectedFrom = Math.min(selectionStart, selectionEnd)
  const selectedTo = Math.max(selectionStart, selectionEnd)
  const format = formats.find(({ rangeStart, rangeEnd }) => overlaps(rangeStart, rangeEnd))
  return {
    column,
    columns,
    isSelected: selectedFrom < selectedTo && overlaps(selectedFrom, selectedTo),
    underline: underlineOf(format?.underlineStyle, format?.underlineThickness),
  }
}

/** Input methods name styles and thicknesses in lower case or capitalised. */
function underlineOf(style = '', thickness = ''): ComposedGlyph['underline'] {
  if (/^none$/i.test(style) || /^none$/i.test(thickness)) return 'none'
  if (/^dotted$/i.test(style)) return 'dotted'
  return /^thick$/i.test(thickness) ? 'thick' : 'thin'
}
