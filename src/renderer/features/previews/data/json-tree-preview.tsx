import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { toggleSetMember } from '../../../../domain/collections'
import { jsonAncestorPaths } from '../../../../domain/previews/data-search'
import {
  flattenJsonTree,
  isJsonContainer,
  type JsonTreeRow,
  type JsonValue,
  jsonText,
  memberCount,
} from '../../../../domain/previews/json-tree'
import { HighlightedText } from '../../../kit/find/highlighted-text'
import { type SearchFunction, useDataSearch } from '../../../kit/find/use-data-search'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { truncateCellText } from './cell-text'
import { inspectOnEnter } from './inspect-on-enter'
import { numbersFrom } from './numbers-from'
import { searchJson } from './search-json'
import { StructuredDataFrame } from './structured-data-frame'
import { useDataRows } from './use-data-rows'

const INDENT = 16
const DEEPEST_INDENT = 20
const ONLY_ROOT: ReadonlySet<string> = new Set([''])

/** A tree whose containers open one by one. */
export function JsonTreePreview({ value }: { value: JsonValue }) {
  const { t } = useTranslator()
  const [detail, setDetail] = useState<string | null>(null)
  const [expanded, setExpanded] = useState(ONLY_ROOT)
  const tree = useMemo(() => flattenJsonTree(value, expanded), [value, expanded])
  const search = useDataSearch(
    useCallback<SearchFunction<string>>((pattern, options) => searchJson(value, pattern, options), [value]),
  )
  const scroll = useRef<HTMLDivElement>(null)
  const rows = useDataRows(scroll, tree.count, 0)
  const matches = useMemo(() => new Set(search.matches), [search.matches])
  const currentPath = search.matches[search.current]

  // The row of a match exists only once everything around it is open.
  const pendingPath = useRef<string>(undefined)
  useEffect(() => {
    pendingPath.current = currentPath
    if (currentPath === undefined) return
    const closed = jsonAncestorPaths(currentPath)
    setExpanded(open => (closed.every(path => open.has(path)) ? open : new Set([...open, ...closed])))
  }, [currentPath])
  useEffect(() => {
    const index = pendingPath.current === undefined ? -1 : tree.indexOf(pendingPath.current)
    if (index < 0) return
    pendingPath.current = undefined
    rows.show(index)
  })

  const toggle = (path: string) => setExpanded(open => toggleSetMember(open, path))

  return (
    <StructuredDataFrame
      summary={t('files.data.visibleNodes', { count: tree.count })}
      search={search}
      actions={
        <button type="button" className="button" onClick={() => setExpanded(ONLY_ROOT)}>
          {t('files.data.collapseAll')}
        </button>
      }
      detail={detail}
      onCloseDetail={() => setDetail(null)}
    >
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it */}
      <section ref={scroll} className="structured-data-scroll" tabIndex={0} aria-label={t('files.data.json')}>
        <div style={{ height: rows.height }}>
          {numbersFrom(rows.first, rows.end).map(index => {
            const row = tree.row(index)
            return (
              <TreeRow
                key={row.path}
                row={row}
                top={rows.topOf(index)}
                isOpen={expanded.has(row.path)}
                pattern={matches.has(row.path) ? search.pattern : null}
                isCurrent={row.path === currentPath}
                onToggle={toggle}
                onInspect={setDetail}
              />
            )
          })}
        </div>
      </section>
    </StructuredDataFrame>
  )
}

interface TreeRowProps {
  row: JsonTreeRow
  top: number
  isOpen: boolean
  /** Only for a match. */
  pattern: RegExp | null
  isCurrent: boolean
  onToggle: (path: string) => void
  onInspect: (text: string) => void
}

function TreeRow({ row, top, isOpen, pattern, isCurrent, onToggle, onInspect }: TreeRowProps) {
  const { t } = useTranslator()
  const { value, path, name, depth, expandable } = row
  const inspect = () => onInspect(jsonText(value))

  return (
    <div
      className={classNames('structured-json-row', {
        'is-match': pattern !== null,
        'is-current-match': isCurrent,
      })}
      style={{ top, paddingLeft: 8 + INDENT * Math.min(depth, DEEPEST_INDENT) }}
      aria-current={isCurrent || undefined}
    >
      <button
        type="button"
        className="structured-json-toggle"
        aria-label={t(isOpen ? 'files.data.collapseNode' : 'files.data.expandNode', { name })}
        aria-expanded={expandable ? isOpen : undefined}
        disabled={!expandable}
        onClick={() => onToggle(path)}
      >
        {expandable && (isOpen ? '▾' : '▸')}
      </button>
      <strong title={name}>
        <HighlightedText text={truncateCellText(name)} pattern={pattern} />
      </strong>
      <button
        type="button"
        className="structured-value"
        title={t('files.data.inspect')}
        onDoubleClick={inspect}
        onKeyDown={press => inspectOnEnter(press, inspect)}
      >
        <HighlightedText text={truncateCellText(valueText(value))} pattern={expandable ? null : pattern} />
      </button>
    </div>
  )
}

function valueText(value: JsonValue): string {
  if (!isJsonContainer(value)) return jsonText(value)
  return `${Array.isArray(value) ? 'Array' : 'Object'} (${memberCount(value)})`
}
