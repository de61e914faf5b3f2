import { useVirtualizer, type Virtualizer } from '@tanstack/react-virtual'
import type { RefObject } from 'react'

/** The height of every row of data, in pixels. */
export const DATA_ROW_HEIGHT = 28

const SPARE_ROWS = 8

export type DataRows = Virtualizer<HTMLDivElement, Element>

/** Lays out only the rows near the view. The heading stays above them. */
export function useDataRows(
  scroll: RefObject<HTMLDivElement | null>,
  count: number,
  headingHeight: number,
): DataRows {
  return useVirtualizer({
    count,
    getScrollElement: () => scroll.current,
    estimateSize: () => DATA_ROW_HEIGHT,
    paddingStart: headingHeight,
    scrollPaddingStart: headingHeight,
    overscan: SPARE_ROWS,
  })
}
