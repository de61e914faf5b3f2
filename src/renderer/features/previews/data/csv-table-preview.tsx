import { useCallback, useMemo, useState } from 'react'
import type { TableMatch } from '../../../../domain/previews/data-search'
import { type SearchFunction, useDataSearch } from '../../../kit/find/use-data-search'
import { useTranslator } from '../../../kit/localization/use-translator'
import { searchTableRows } from './search-table-rows'
import { StructuredDataFrame } from './structured-data-frame'
import { VirtualCsvGrid } from './virtual-csv-grid'

/** The first row has the headings. Rows may be of different lengths. */
export function CsvTablePreview({ rows }: { rows: readonly (readonly string[])[] }) {
  const { t } = useTranslator()
  const [detail, setDetail] = useState<string | null>(null)
  const columns = useMemo(() => {
    const count = rows.reduce((most, { length }) => Math.max(most, length), 0)
    return Array.from({ length: count }, (_, column) => rows[0]![column] ?? '')
  }, [rows])
  const search = useDataSearch(
    useCallback<SearchFunction<TableMatch>>(
      (pattern, options) => searchTableRows(rows, 1, pattern, options),
      [rows],
    ),
  )
  const rowCount = Math.max(0, rows.length - 1)

  return (
    <StructuredDataFrame
      summary={t('files.data.tableSummary', { rows: rowCount, columns: columns.length })}
      search={search}
      detail={detail}
      onCloseDetail={() => setDetail(null)}
    >
      <VirtualCsvGrid
        label={t('files.data.csv')}
        columns={columns}
        rowCount={rowCount}
        cell={(row, column) => rows[row + 1]?.[column] ?? ''}
        matches={search.matches}
        current={search.current}
        pattern={search.pattern}
        onInspect={setDetail}
      />
    </StructuredDataFrame>
  )
}
