/*
 * Shows a JSON value as a tree, of which only the rows near the view are rendered. The open paths
 * and the value give a flat list of rows, and cursor, matches and open state all refer to rows by
 * path, since an index changes whenever something opens or closes. A search that moves to a match
 * opens what is around it, then scrolls to it once its row exists. Keys are handled by the
 * scrolling element, which names the row below the cursor through one id.
 */
import { type KeyboardEvent, useCallback, useEffect, useId, useMemo, useRef, useState } from 'react'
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
import { pressedStrokes } from '../../../kit/keys/pressed-strokes'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { truncateCellText } from './cell-text'
import { numbersFrom } from './numbers-from'
import { searchJson } from './search-json'
import { StructuredDataFrame } from './structured-data-frame'
import { useDataRows } from './use-data-rows'

const INDENT = 16
/**
 * Deeper rows are not indented further, so names stay in view: depth 3 starts at 8 + 16 * 3 = 56
 * pixels, and depth 20 or more at 328.
 */
const DEEPEST_INDENT = 20
/**
 * The root has the empty path. This is both the state at the start and what collapsing all returns
 * to.
 */
const ONLY_ROOT: ReadonlySet<string> = new Set([''])

/** A tree whose containers open one by one. The keyboard stays with the tree itself. */
export function JsonTreePreview({ value }: { value: JsonValue }) {
  const { t } = useTranslator()
  const id = useId()
  // The path of a row, at first the root. It may name a row that is no longer shown after
  // something around it was closed.
  const [cursor, setCursor] = useState('')
  const [detail, setDetail] = useState<string | null>(null)
  const [expanded, setExpanded] = useState(ONLY_ROOT)
  const tree = useMemo(() => flattenJsonTree(value, expanded), [value, expanded])
  const search = useDataSearch(
    useCallback<SearchFunction<string>>((pattern, options) => searchJson(value, pattern, options), [value]),
  )
  const scroll = useRef<HTMLDivElement>(null)
  const rows = useDataRows(scroll, tree.count, 0)
  // A set, because each rendered row asks whether its path is among the matches.
  const matches = useMemo(() => new Set(search.matches), [search.matches])
  // Undefined when there is no current match.
  const currentPath = search.matches[search.current]

  // The row of a match exists only once everything around it is open.
  const pendingPath = useRef<string>(undefined)
  // For '/a/b/c' this opens '', '/a' and '/a/b'. The match itself stays as it was.
  useEffect(() => {
    pendingPath.current = currentPath
    if (currentPath === undefined) return
    setCursor(currentPath)
    const closed = jsonAncestorPaths(currentPath)
    // Giving back the same set when all are open avoids flattening the tree again.
    setExpanded(open => (closed.every(path => open.has(path)) ? open : new Set([...open, ...closed])))
  }, [currentPath])
  // Runs after every render, because the row may appear only in the render after the containers
  // were opened. Until then the index is -1 and the path stays pending. Clearing it once shown
  // keeps later renders from pulling the view back while the user scrolls.
  useEffect(() => {
    const index = pendingPath.current === undefined ? -1 : tree.indexOf(pendingPath.current)
    if (index < 0) return
    pendingPath.current = undefined
    rows.show(index)
  })

  const toggle = (path: string) => setExpanded(open => toggleSetMember(open, path))
  const followKey = (press: KeyboardEvent) => {
    // What was around the cursor may have been closed.
    const index = Math.max(0, tree.indexOf(cursor))
    const { path, value, expandable } = tree.row(index)
    const isOpen = expanded.has(path)
    const moveTo = (target: number) => {
      setCursor(tree.row(target).path)
      rows.show(target)
    }
    const [stroke] = pressedStrokes(press)
    // From an open container, its first member is the next row.
    const target = rows.after(stroke === 'ArrowRight' && isOpen ? 'ArrowDown' : stroke!, index)
    // Moving by row comes first, so the arrows below act only where no target was found. Right
    // opens a closed container. Left closes an open one, and otherwise goes from '/a/b' to its
    // parent '/a', which is shown because its member is. A closed root has no parent, so that
    // press is left to the browser.
    if (target !== undefined) moveTo(target)
    else if (stroke === 'Enter') setDetail(jsonText(value))
    else if (stroke === 'ArrowRight' && expandable) toggle(path)
    else if (stroke === 'ArrowLeft' && isOpen) toggle(path)
    else if (stroke === 'ArrowLeft' && path) moveTo(tree.indexOf(jsonAncestorPaths(path).at(-1)!))
    else return
    press.preventDefault()
  }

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
      <div
        ref={scroll}
        className="structured-data-scroll"
        role="tree"
        tabIndex={0}
        aria-label={t('files.data.json')}
        aria-activedescendant={id}
        onKeyDown={followKey}
      >
        <div style={{ height: rows.height }}>
          {numbersFrom(rows.first, rows.end).map(index => {
            // The row knows its path, which is also the key, so a row keeps its element when
            // others open above it.
            const row = tree.row(index)
            return (
              <TreeRow
                key={row.path}
                id={row.path === cursor ? id : undefined}
                row={row}
                top={rows.topOf(index)}
                isOpen={expanded.has(row.path)}
                pattern={matches.has(row.path) ? search.pattern : null}
                isCurrent={row.path === currentPath}
                onPress={setCursor}
                onToggle={toggle}
                onInspect={setDetail}
              />
            )
          })}
        </div>
      </div>
    </StructuredDataFrame>
  )
}

interface TreeRowProps {
  /** Only below the cursor. */
  id: string | undefined
  row: JsonTreeRow
  /**
   * In pixels. It has to be given, as the rows before the first rendered one do not exist to push
   * it down.
   */
  top: number
  isOpen: boolean
  /** Only for a match. */
  pattern: RegExp | null
  /**
   * The one match that the search stands at, among all that are marked.
   */
  isCurrent: boolean
  onPress: (path: string) => void
  onToggle: (path: string) => void
  onInspect: (text: string) => void
}

/**
 * A press anywhere on the row moves the cursor, and a click on the arrow also toggles, so the
 * cursor is already on a container when it opens or closes. A double click on the value opens its
 * whole text, which the row itself may show shortened.
 */
function TreeRow({ id, row, top, isOpen, pattern, isCurrent, onPress, onToggle, onInspect }: TreeRowProps) {
  const { t } = useTranslator()
  const { value, path, name, depth, expandable } = row

  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the tree has the keyboard
    <div
      id={id}
      className={classNames('structured-json-row', {
        'is-under-cursor': id !== undefined,
        'is-match': pattern !== null,
        'is-current-match': isCurrent,
      })}
      style={{ top, paddingLeft: 8 + INDENT * Math.min(depth, DEEPEST_INDENT) }}
      role="treeitem"
      aria-level={depth + 1}
      aria-expanded={expandable ? isOpen : undefined}
      aria-current={isCurrent || undefined}
      onPointerDown={() => onPress(path)}
    >
      <span className="structured-json-toggle" aria-hidden onClick={() => expandable && onToggle(path)}>
        {expandable && (isOpen ? '▾' : '▸')}
      </span>
      <strong title={name}>
        <HighlightedText text={truncateCellText(name)} pattern={pattern} />
      </strong>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: see above */}
      <span
        className="structured-value"
        title={t('files.data.inspect')}
        onDoubleClick={() => onInspect(jsonText(value))}
      >
        <HighlightedText text={truncateCellText(valueText(value))} pattern={expandable ? null : pattern} />
      </span>
    </div>
  )
}

/**
 * A container shows its kind and size, so [1, 2] becomes 'Array (2)'. This label is no part of the
 * document, which is why the row does not mark matches in it.
 */
function valueText(value: JsonValue): string {
  if (!isJsonContainer(value)) return jsonText(value)
  return `${Array.isArray(value) ? 'Array' : 'Object'} (${memberCount(value)})`
}
