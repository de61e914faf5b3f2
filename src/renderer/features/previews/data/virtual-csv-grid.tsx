import { type KeyboardEvent, useEffect, useEffectEvent, useId, useMemo, useRef, useState } from 'react'
import type { TableMatch } from '../../../../domain/previews/data-search'
import { HighlightedText } from '../../../kit/find/highlighted-text'
import { pressedStrokes } from '../../../kit/keys/pressed-strokes'
import { classNames } from '../../../kit/look/class-names'
import { truncateCellText } from './cell-text'
import { numbersFrom } from './numbers-from'
import { DATA_COLUMN_WIDTH, useDataColumns } from './use-data-columns'
import { useDataRows } from './use-data-rows'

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

/** A table of any size, of which only what is in view is laid out. The keyboard stays with the table itself. */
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
  const id = useId()
  const scroll = useRef<HTMLDivElement>(null)
  const rows = useDataRows(scroll, rowCount, 1)
  const columnsInView = useDataColumns(scroll, columns.length)
  const indexOf = ({ row, column }: TableMatch) => row * columns.length + column
  // biome-ignore lint/correctness/useExhaustiveDependencies: follows from the columns
  const matchedCells = useMemo(() => new Set(matches.map(indexOf)), [matches, columns.length])
  const currentMatch = matches[current]
  const currentCell = currentMatch ? indexOf(currentMatch) : -1
  const [cursor, setCursor] = useState<TableMatch>({ row: 0, column: 0 })
  const moveTo = (place: TableMatch) => {
    setCursor(place)
    rows.show(place.row)
    columnsInView.show(place.column)
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another match moves the view
  useEffect(() => {
    if (currentMatch) moveTo(currentMatch)
  }, [currentCell])

  const drawnColumns = numbersFrom(columnsInView.first, columnsInView.end)
  const { first, end } = rows
  const reportRows = useEffectEvent(() => onVisibleRows?.(first, end))
  // biome-ignore lint/correctness/useExhaustiveDependencies: these are what is reported
  useEffect(() => reportRows(), [first, end])

  const inspect = (row: number, column: number) => {
    const text = cell(row, column)
    if (text !== undefined) onInspect(text)
  }
  const followKey = (press: KeyboardEvent) => {
    if (rowCount === 0) return
    // The file may have become shorter.
    const row = Math.min(cursor.row, rowCount - 1)
    const column = Math.min(cursor.column, columns.length - 1)
    const [stroke] = pressedStrokes(press)
    const sideways = { ArrowLeft: column - 1, ArrowRight: column + 1 }[stroke!]
    const target = rows.after(stroke!, row)
    if (stroke === 'Enter') inspect(row, column)
    else if (target !== undefined) moveTo({ row: target, column })
    else if (sideways !== undefined && columns[sideways] !== undefined) moveTo({ row, column: sideways })
    else return
    press.preventDefault()
  }

  const drawCell = (row: number, column: number) => {
    const text = cell(row, column)
    const shown = truncateCellText(text ?? '')
    const isMatch = matchedCells.has(indexOf({ row, column }))
    const isCurrent = currentCell === indexOf({ row, column })
    const isUnderCursor = cursor.row === row && cursor.column === column
    return (
      // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useSemanticElements: the table has the keyboard
      <div
        key={column}
        id={isUnderCursor ? id : undefined}
        role="gridcell"
        aria-colindex={column + 1}
        className={classNames('structured-csv-cell', {
          'is-match': isMatch,
          'is-current-match': isCurrent,
          'is-under-cursor': isUnderCursor,
        })}
        style={{ left: column * DATA_COLUMN_WIDTH }}
        title={shown}
        aria-current={isCurrent || undefined}
        onPointerDown={() => setCursor({ row, column })}
        onDoubleClick={() => inspect(row, column)}
      >
        <HighlightedText text={shown} pattern={isMatch ? pattern : null} />
      </div>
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
      aria-rowcount={1 + rowCount}
      aria-colcount={columns.length}
      aria-activedescendant={id}
      onKeyDown={followKey}
    >
      <div style={{ height: rows.height, width: columns.length * DATA_COLUMN_WIDTH }}>
        {/* biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useSemanticElements: see above */}
        <div className="structured-csv-heading" role="row" aria-rowindex={1}>
          {drawnColumns.map(column => (
            // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useSemanticElements: see above
            <span
              key={column}
              className="structured-csv-cell"
              role="columnheader"
              aria-colindex={column + 1}
              style={{ left: column * DATA_COLUMN_WIDTH }}
              title={columns[column]}
            >
              {truncateCellText(columns[column]!)}
            </span>
          ))}
        </div>
        {numbersFrom(first, end).map(row => (
          // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useSemanticElements: see above
          <div
            key={row}
            className="structured-csv-row"
            role="row"
            aria-rowindex={row + 2}
            style={{ top: rows.topOf(row) }}
          >
            {drawnColumns.map(column => drawCell(row, column))}
          </div>
        ))}
      </div>
    </div>
  )
}
