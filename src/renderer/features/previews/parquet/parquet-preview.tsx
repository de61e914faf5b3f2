/*
 * Shows a Parquet file as a table whose rows are read as they come into view. A hook opens the
 * file by its URL and goes from opening to open or failed. When open, it pairs the table, which
 * reads and searches, with the blocks that keep rows for the cells. Each block that arrives causes
 * a redraw, which lets the cells be looked up again. The search goes to the table directly and
 * does not need the blocks.
 */
import { useCallback, useEffect, useReducer, useState } from 'react'
import { errorMessage } from '../../../../domain/error-message'
import type { FileContent } from '../../../../domain/files/file-records'
import { MAX_DATA_SEARCH_MATCHES, type TableMatch } from '../../../../domain/previews/data-search'
import { type SearchFunction, useDataSearch } from '../../../kit/find/use-data-search'
import { useTranslator } from '../../../kit/localization/use-translator'
import { DataTable } from '../data/data-table'
import { type DefaultAppOpener, PreviewFailure } from '../preview-failure'
import { useMediaSource } from '../use-media-source'
import { ParquetBlocks } from './parquet-blocks'
import { ParquetTable } from './parquet-table'

/**
 * `text` is the key of a translation, and `error` is put into it.
 */
type Preview =
  | { phase: 'opening' }
  | { phase: 'open'; table: ParquetTable; blocks: ParquetBlocks }
  | { phase: 'failed'; text: 'files.parquet.readFailed' | 'files.parquet.rowsFailed'; error: string }

/** A table of any size, of which only the rows in view are read. */
export function ParquetPreview({
  file,
  isAskedFor,
  ...opener
}: { file: FileContent; isAskedFor: boolean } & DefaultAppOpener) {
  const { t } = useTranslator()
  const preview = useParquet(file, isAskedFor)
  const table = preview.phase === 'open' ? preview.table : undefined
  // The search function counts on an open table, and is made anew when another one is opened.
  const search = useDataSearch(
    useCallback<SearchFunction<TableMatch>>(
      (pattern, options) => table!.search(pattern, options, MAX_DATA_SEARCH_MATCHES),
      [table],
    ),
  )

  if (preview.phase === 'opening')
    return <p className="structured-data-status appears-late">{t('files.parquet.readingMetadata')}</p>
  if (preview.phase === 'failed')
    return <PreviewFailure {...opener}>{t(preview.text, { error: preview.error })}</PreviewFailure>
  const { blocks } = preview
  const { columns, rowCount } = preview.table.description

  return (
    <DataTable
      label={t('files.parquet.data')}
      columns={columns}
      rowCount={rowCount}
      cell={(row, column) => blocks.cell(row, column)}
      onVisibleRows={(first, end) => blocks.show(first, end)}
      search={search}
    />
  )
}

function useParquet(file: FileContent, isAskedFor: boolean): Preview {
  const source = useMediaSource(file, isAskedFor)
  const url = source.phase === 'ready' ? source.url : undefined
  const size = Number(file.size)
  const [preview, setPreview] = useState<Preview>({ phase: 'opening' })
  const [, redraw] = useReducer((count: number) => count + 1, 0)

  useEffect(() => {
    // The table before this one is already closed, so its rows must not stay on show.
    setPreview({ phase: 'opening' })
    if (url === undefined) return
    // Each run of the effect has its own flag, so what comes late from a closed table cannot
    // replace the preview of the next.
    let isWanted = true
    const table = new ParquetTable()
    // Takes the text first and gives back the handler, which serves both the opening and the later
    // reads.
    const fail = (text: 'files.parquet.readFailed' | 'files.parquet.rowsFailed') => (failure: unknown) => {
      if (isWanted) setPreview({ phase: 'failed', text, error: errorMessage(failure) })
    }
    const open = () => {
      if (!isWanted) return
      // Only now, because the row count is not known before `open` has finished.
      const blocks = new ParquetBlocks({
        rowCount: table.description.rowCount,
        // An arrow, since the blocks call it without its object and the table needs its `this`.
        readRows: (start, end) => table.readRows(start, end),
        onRead: redraw,
        onFailure: fail('files.parquet.rowsFailed'),
      })
      setPreview({ phase: 'open', table, blocks })
    }
    table.open(url, size).then(open, fail('files.parquet.readFailed'))
    return () => {
      isWanted = false
      table.close()
    }
  }, [url, size])

  // Without a URL the effect leaves the preview at opening, so a failed source has to be told from
  // here.
  if (source.phase === 'failed')
    return { phase: 'failed', text: 'files.parquet.readFailed', error: source.message }
  return preview
}
