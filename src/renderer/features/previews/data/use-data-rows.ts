import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { shallow } from 'zustand/vanilla/shallow'
import { rowHeight } from '../../../model/preferences/row-height'
import { useShell } from '../../../model/state/shell-store'
import { useScrolled } from './use-scrolled'

const SPARE_ROWS = 8

/** Chromium lays nothing out that is much higher, on a sharp and magnified display. */
const HIGHEST_CONTENT = 8_000_000

interface DataRows {
  /** The rows that are worth drawing go from `first` to before `end`. */
  first: number
  end: number
  /** Of what is scrolled. Of many rows it is less than their own height. */
  height: number
  /** Where to draw a row in there. */
  topOf(row: number): number
  /** Scrolls as little as it takes. */
  show(row: number): void
  /** Where a key leads to from a row, if it does. */
  after(stroke: string, row: number): number | undefined
}

/**
 * Tells which of any number of rows are in view, below a heading that always is. Among more rows than an element has
 * room for, small steps move the rows as far as anywhere else, and the scroll bar leads to every part of them.
 */
export function useDataRows(scroll: RefObject<HTMLElement | null>, count: number, headings: 0 | 1): DataRows {
  /** How far the element is scrolled, and how far that is among all rows. */
  const place = useRef({ top: 0, offset: 0 })
  /** Since the last rest, as when the scroll bar is dragged. */
  const hasJumped = useRef(false)
  const [drawn, setDrawn] = useState({ first: 0, end: 0, shift: 0 })
  const rowSize = useShell(rowHeight)
  const headingHeight = headings * rowSize
  const rowsHeight = headingHeight + count * rowSize
  const height = Math.min(rowsHeight, HIGHEST_CONTENT)

  const stretch = () => {
    const viewHeight = scroll.current!.clientHeight
    return height === rowsHeight ? 1 : (rowsHeight - viewHeight) / (height - viewHeight)
  }
  const draw = () => {
    const { top, offset } = place.current
    const next = {
      first: Math.max(0, Math.floor(offset / rowSize) - SPARE_ROWS),
      end: Math.ceil((offset + scroll.current!.clientHeight) / rowSize) + SPARE_ROWS,
      shift: top - offset,
    }
    setDrawn(before => (shallow(before, next) ? before : next))
  }
  const moveTo = (offset: number) => {
    const element = scroll.current!
    element.scrollTop = offset / stretch()
    place.current = { top: element.scrollTop, offset }
    draw()
  }
  const follow = () => {
    const { scrollTop: top, clientHeight } = scroll.current!
    const moved = top - place.current.top
    if (Math.abs(moved) >= clientHeight) hasJumped.current = true
    const stepped = Math.min(Math.max(0, place.current.offset + moved), rowsHeight - clientHeight)
    const isStep = stretch() > 1 && !hasJumped.current
    place.current = { top, offset: isStep ? stepped : top * stretch() }
    draw()
  }
  const rest = useEffectEvent(() => {
    // The end of a scroll is told before its last step.
    follow()
    hasJumped.current = false
    // Steps have moved the scroll bar too far.
    if (stretch() > 1) flushSync(() => moveTo(place.current.offset))
  })

  useScrolled(scroll, follow)
  const redraw = useEffectEvent(follow)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another size of the text is no scroll, but shows other rows
  useEffect(() => redraw(), [rowSize])
  useEffect(() => {
    const element = scroll.current!
    const listener = () => rest()
    element.addEventListener('scrollend', listener)
    return () => element.removeEventListener('scrollend', listener)
  }, [scroll])

  return {
    first: Math.min(drawn.first, count),
    end: Math.min(drawn.end, count),
    height,
    topOf: row => headingHeight + row * rowSize + drawn.shift,
    show(row) {
      const { offset } = place.current
      const start = row * rowSize
      const lowestStart = offset + scroll.current!.clientHeight - headingHeight - rowSize
      if (start < offset) moveTo(start)
      else if (start > lowestStart) moveTo(offset + start - lowestStart)
    },
    after(stroke, row) {
      const page = Math.floor((scroll.current!.clientHeight - headingHeight) / rowSize)
      const target = {
        ArrowDown: row + 1,
        ArrowUp: row - 1,
        PageDown: row + page,
        PageUp: row - page,
        Home: 0,
        End: count - 1,
      }[stroke]
      return target === undefined ? undefined : Math.min(Math.max(0, target), count - 1)
    },
  }
}
