import { type ParseResult, Parser, parse } from 'papaparse'
import { t } from '../../../../locales/i18n'
import type { SearchSlicer } from '../../../kit/find/search-slicer'

const PIECE_CHARACTERS = 64 * 1024
/** A row is read at once. The window would wait for seconds when a longer one is full of quotes. */
const LONGEST_ROW = 64 * PIECE_CHARACTERS

/** Reads a table in slices. Its lines may have different lengths, and blank ones are left out. */
export async function readCsv(text: string, slicer: SearchSlicer): Promise<string[][]> {
  const { delimiter, linebreak } = parse(text.slice(0, PIECE_CHARACTERS), { skipEmptyLines: 'greedy' }).meta
  const parser = new Parser({ delimiter, newline: linebreak as '\n' })
  const rows: string[][] = []
  let length = PIECE_CHARACTERS
  for (let start = 0; start < text.length; ) {
    await slicer.pause()
    const end = start + length
    const piece: ParseResult<string[]> = parser.parse(text.slice(start, end), start, end < text.length)
    const { data, errors, meta } = piece
    // What seems wrong with the row at the end may be only that it is cut.
    const fault = errors.find(({ row }) => row! < data.length)
    if (fault) throw new Error(fault.message)
    for (const row of data) if (row.some(cell => cell.trim() !== '')) rows.push(row)
    start = meta.cursor
    length = data.length > 0 ? PIECE_CHARACTERS : 2 * length
    if (length > LONGEST_ROW) throw new Error(t('files.markdown.tooLong'))
  }
  return rows
}
