import { type RefObject, useLayoutEffect, useState } from 'react'
import { rowHeight } from '../../../model/preferences/row-height'
import { shell, useShell } from '../../../model/state/shell-store'
import { changeLocation, explorer } from '../explorer/explorer-store'

/** Drawn beyond each edge, so that scrolling shows no gap. */
const SPARE_ROWS = 8

/** The lines of the tree that are worth drawing, from `first` to before `end`. Each folder keeps its own scroll. */
export function useRowsInView(tree: RefObject<HTMLElement | null>): { first: number; end: number } {
  const path = explorer.use(({ location }) => location.path)
  const rowSize = useShell(rowHeight)
  const top = explorer.use(({ location }) => Math.floor(location.scroll / rowSize))
  const [height, setHeight] = useState(0)

  useLayoutEffect(() => {
    const element = tree.current!
    const keepScroll = () => changeLocation(() => ({ scroll: element.scrollTop }))
    const sizes = new ResizeObserver(() => setHeight(element.clientHeight))
    sizes.observe(element)
    element.addEventListener('scroll', keepScroll)
    return () => {
      sizes.disconnect()
      element.removeEventListener('scroll', keepScroll)
    }
  }, [tree])

  // biome-ignore lint/correctness/useExhaustiveDependencies: another folder has another scroll
  useLayoutEffect(() => {
    tree.current!.scrollTop = explorer.getState().location.scroll
  }, [tree, path])

  return {
    first: Math.max(0, top - SPARE_ROWS),
    end: top + Math.ceil(height / rowSize) + SPARE_ROWS,
  }
}

/** Scrolls as little as it takes. */
export function bringLineIntoView(tree: HTMLElement, line: number): void {
  const rowSize = rowHeight(shell.getState())
  const top = line * rowSize
  tree.scrollTop = Math.min(top, Math.max(tree.scrollTop, top + rowSize - tree.clientHeight))
}
