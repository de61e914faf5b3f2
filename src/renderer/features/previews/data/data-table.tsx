/*
 * Joins a grid of cells with the frame that holds its summary, search and opened value. The frame
 * gets the whole search control, while the grid gets just the parts it needs to mark matches.
 */
import { useState } from 'react'
import type { TableMatch } from '../../../../domain/previews/data-search'
import type { DataFindControl } from '../../../kit/find/use-data-search'
import { useTranslator } from '../../../kit/localization/use-translator'
import { StructuredDataFrame } from './structured-data-frame'
import { type DataGrid, VirtualCsvGrid } from './virtual-csv-grid'

interface DataTableProps extends DataGrid {
  search: DataFindControl<TableMatch>
}

/** A table with all that previews of data have around them. */
export function DataTable({ search, ...grid }: DataTableProps) {
  const { t } = useTranslator()
  // Null while no value is open. The grid sets the text and closing the frame's detail clears it.
  const [detail, setDetail] = useState<string | null>(null)
  const { matches, current, pattern } = search

  return (
    <StructuredDataFrame
      summary={t('files.data.tableSummary', { rows: grid.rowCount, columns: grid.columns.length })}
      search={search}
      detail={detail}
      onCloseDetail={() => setDetail(null)}
    >
      <VirtualCsvGrid {...grid} matches={matches} current={current} pattern={pattern} onInspect={setDetail} />
    </StructuredDataFrame>
  )
}
