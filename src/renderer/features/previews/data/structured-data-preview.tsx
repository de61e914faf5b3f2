/*
 * Reads a text as CSV or JSON in an effect and then shows a table, a tree or an error. Each change
 * of the text or its type aborts the reading before it and starts another.
 */
import { useEffect, useState } from 'react'
import { errorMessage } from '../../../../domain/error-message'
import type { JsonValue } from '../../../../domain/previews/json-tree'
import { SearchSlicer } from '../../../kit/find/search-slicer'
import { useTranslator } from '../../../kit/localization/use-translator'
import { CsvTablePreview } from './csv-table-preview'
import { JsonTreePreview } from './json-tree-preview'
import { readCsv } from './read-csv'
import { readJson } from './read-json'

type Data = { table: string[][] } | { tree: JsonValue } | { fault: string }

/** Shows the data instead of the text. While a new text is read, the data before it stays. */
export function StructuredDataPreview({ type, text }: { type: 'json' | 'csv'; text: string }) {
  const { t } = useTranslator()
  const [data, setData] = useState<Data>()

  useEffect(() => {
    const abort = new AbortController()
    const { signal } = abort
    // Both outcomes check the signal, as a reading that was given up can still settle, and would
    // then replace the data of a newer text or show its own abort as a fault.
    readData(type, text, signal).then(
      read => signal.aborted || setData(read),
      failure => signal.aborted || setData({ fault: errorMessage(failure) }),
    )
    return () => abort.abort()
  }, [type, text])

  if (!data) return <p className="structured-data-status appears-late">{t('common.states.loading')}</p>
  // The data that was read picks the view, not `type`, which may already belong to the next text.
  if ('table' in data) return <CsvTablePreview rows={data.table} />
  if ('tree' in data) return <JsonTreePreview value={data.tree} />
  return (
    <p className="document-error" role="alert">
      {type === 'json' ? t('files.data.invalidJson') : data.fault}
    </p>
  )
}

async function readData(type: 'json' | 'csv', text: string, signal: AbortSignal): Promise<Data> {
  const slicer = new SearchSlicer(signal)
  return type === 'csv' ? { table: await readCsv(text, slicer) } : { tree: await readJson(text, slicer) }
}
