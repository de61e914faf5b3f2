import { type RefObject, useState } from 'react'
import { shallow } from 'zustand/vanilla/shallow'
import { useScrolled } from './use-scrolled'

/** The width of every column of a table, in pixels. */
export const DATA_COLUMN_WIDTH = 200

const SPARE_COLUMNS = 2

/** The columns that are worth drawing, from `first` to before `end`. */
export function useDataColumns(scroll: RefObject<HTMLElement | null>, count: number) {
  const [drawn, setDrawn] = useState({ first: 0, end: 0 })

  useScrolled(scroll, () => {
    const { scrollLeft, clientWidth } = scroll.current!
    const next = {
      first: Math.max(0, Math.floor(scrollLeft / DATA_COLUMN_WIDTH) - SPARE_COLUMNS),
      end: Math.ceil((scrollLeft + clientWidth) / DATA_COLUMN_WIDTH) + SPARE_COLUMNS,
    }
    setDrawn(before => (shallow(before, next) ? before : next))
  })

  return {
    first: Math.min(drawn.first, count),
    end: Math.min(drawn.end, count),
    /** Scrolls as little as it takes. */
    show(column: number) {
      const element = scroll.current!
      const start = column * DATA_COLUMN_WIDTH
      const lowestLeft = start + DATA_COLUMN_WIDTH - element.clientWidth
      element.scrollLeft = Math.min(start, Math.max(element.scrollLeft, lowestLeft))
    },
  }
}
