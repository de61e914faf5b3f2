/*
 * Turns rows of text into the columns, cells and search of a `DataTable`, keeping the heading row
 * apart from the data.
 */
import { useCallback, useMemo } from 'react'
import type { TableMatch } from '../../../../domain/previews/data-search'
import { type SearchFunction, useDataSearch } from '../../../kit/find/use-data-search'
import { useTranslator } from '../../../kit/localization/use-translator'
import { DataTable } from './data-table'
import { searchTableRows } from './search-table-rows'

/** The first row has the headings. Rows may be of different lengths. */
export function CsvTablePreview({ rows }: { rows: readonly (readonly string[])[] }) {
  const { t } = useTranslator()
  const columns = useMemo(() => {
    // The longest row decides, so 'a,b' above '1,2,3' gives the headings 'a', 'b' and an empty
    // one. Without rows the count is 0 and `rows[0]` is not touched.
    const count = rows.reduce((most, { length }) => Math.max(most, length), 0)
    return Array.from({ length: count }, (_, column) => rows[0]![column] ?? '')
  }, [rows])
  // The search starts at row 1 to pass over the headings.
  const search = useDataSearch(
    useCallback<SearchFunction<TableMatch>>(
      (pattern, options) => searchTableRows(rows, 1, pattern, options),
      [rows],
    ),
  )

  return (
    <DataTable
      label={t('files.data.csv')}
      columns={columns}
      rowCount={Math.max(0, rows.length - 1)}
      cell={(row, column) => rows[row + 1]?.[column] ?? ''}
      search={search}
    />
  )
}
