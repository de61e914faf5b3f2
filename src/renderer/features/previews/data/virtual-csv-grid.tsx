import { useEffect, useEffectEvent, useMemo, useRef } from 'react'
import type { TableMatch } from '../../../../domain/previews/data-search'
import { HighlightedText } from '../../../kit/find/highlighted-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { truncateCellText } from './cell-text'
import { inspectOnEnter } from './inspect-on-enter'
import { numbersFrom } from './numbers-from'
import { DATA_COLUMN_WIDTH, useDataColumns } from './use-data-columns'
import { DATA_ROW_HEIGHT, useDataRows } from './use-data-rows'

export interface DataGrid {
  label: string
  columns: readonly string[]
  rowCount: number
  /** Nothing for a cell that has not been read yet. */
  cell: (row: number, column: number) => string | undefined
  /** Hears which rows are laid out, from `first` to before `end`. */
  onVisibleRows?: (first: number, end: number) => void
}

interface VirtualCsvGridProps extends DataGrid {
  matches: readonly TableMatch[]
  /** The index of the current match, or -1. */
  current: number
  pattern: RegExp | null
  /** The user wants to see the whole text. */
  onInspect: (text: string) => void
}

/** A table of any size, of which only what is in view is laid out. */
export function VirtualCsvGrid({
  label,
  columns,
  rowCount,
  cell,
  matches,
  current,
  pattern,
  onVisibleRows,
  onInspect,
}: VirtualCsvGridProps) {
  const { t } = useTranslator()
  const scroll = useRef<HTMLDivElement>(null)
  const rows = useDataRows(scroll, rowCount, DATA_ROW_HEIGHT)
  const columnsInView = useDataColumns(scroll, columns.length)
  const indexOf = ({ row, column }: TableMatch) => row * columns.length + column
  // biome-ignore lint/correctness/useExhaustiveDependencies: follows from the columns
  const matchedCells = useMemo(() => new Set(matches.map(indexOf)), [matches, columns.length])
  const currentMatch = matches[current]
  const currentCell = currentMatch ? indexOf(currentMatch) : -1

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another match moves the view
  useEffect(() => {
    if (!currentMatch) return
    rows.show(currentMatch.row)
    columnsInView.show(currentMatch.column)
  }, [currentCell])

  const drawnColumns = numbersFrom(columnsInView.first, columnsInView.end)
  const { first, end } = rows
  const reportRows = useEffectEvent(() => onVisibleRows?.(first, end))
  // biome-ignore lint/correctness/useExhaustiveDependencies: these are what is reported
  useEffect(() => reportRows(), [first, end])

  const drawCell = (row: number, column: number) => {
    const text = cell(row, column)
    const shown = truncateCellText(text ?? '')
    const isMatch = matchedCells.has(indexOf({ row, column }))
    const isCurrent = currentCell === indexOf({ row, column })
    const inspect = () => onInspect(text ?? '')
    return (
      <button
        key={column}
        type="button"
        className={classNames('structured-csv-cell', {
          'is-match': isMatch,
          'is-current-match': isCurrent,
          'is-loading': text === undefined,
        })}
        style={{ left: column * DATA_COLUMN_WIDTH }}
        title={shown}
        aria-label={t('files.data.cell', { row: row + 1, column: column + 1, value: shown })}
        aria-current={isCurrent || undefined}
        disabled={text === undefined}
        onDoubleClick={inspect}
        onKeyDown={press => inspectOnEnter(press, inspect)}
      >
        <HighlightedText text={shown} pattern={isMatch ? pattern : null} />
      </button>
    )
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a table element has to hold all of its rows
    <div
      ref={scroll}
      className="structured-data-scroll"
      role="grid"
      tabIndex={0}
      aria-label={label}
      aria-rowcount={rowCount}
      aria-colcount={columns.length}
    >
      <div style={{ height: rows.height, width: columns.length * DATA_COLUMN_WIDTH }}>
        <div className="structured-csv-heading">
          {drawnColumns.map(column => (
            <span
              key={column}
              className="structured-csv-cell"
              style={{ left: column * DATA_COLUMN_WIDTH }}
              title={columns[column]}
            >
              {truncateCellText(columns[column]!)}
            </span>
          ))}
        </div>
        {numbersFrom(first, end).map(row => (
          // biome-ignore lint/a11y/useSemanticElements: see above
          <div
            key={row}
            className="structured-csv-row"
            role="row"
            tabIndex={-1}
            style={{ top: rows.topOf(row) }}
          >
            {drawnColumns.map(column => drawCell(row, column))}
          </div>
        ))}
      </div>
    </div>
  )
}
