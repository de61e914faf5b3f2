import type { Internals, SequenceNumbers } from './internals'

/** Where the emulator does otherwise than programs expect. */
export function addRepairs(internals: Internals): void {
  repairEraseAbove(internals)
  readColorsWithoutSpace(internals)
  endLinksWithParameters(internals)
  clearWithColumnMode(internals)
  reportCursorFromOrigin(internals)
  restorePendingWrap(internals)
}

/** Erasing everything up to the last cell of the screen fails on a row that is not there. */
function repairEraseAbove({ _inputHandler: handler, buffers }: Internals): void {
  const erase = handler.eraseInDisplay
  handler.eraseInDisplay = (numbers, respectProtect) => {
    const { active } = buffers
    const { x, y, ybase, lines } = active
    const lastColumn = lines.get(ybase)!.length - 1
    if (numbers.params[0] !== 1 || x < lastColumn) return erase.call(handler, numbers, respectProtect)
    active.x = lastColumn - 1
    erase.call(handler, numbers, respectProtect)
    active.x = x
    if (ybase + y + 1 < lines.length) lines.get(ybase + y + 1)!.isWrapped = false
    return handler.eraseInLine(numbers, respectProtect)
  }
}

/** "38:2:R:G:B" lacks the place of the colour space, and means the same as "38;2;R;G;B". */
function readColorsWithoutSpace({ _inputHandler: handler }: Internals): void {
  const extract = handler._extractColor
  handler._extractColor = (numbers, position, attributes) => {
    const parts = numbers.hasSubParams(position) ? numbers.getSubParams(position) : undefined
    if (parts?.length !== 4 || parts[0] !== 2) return extract.call(handler, numbers, position, attributes)
    extract.call(handler, numbersOf(numbers.params[position]!, ...parts), 0, attributes)
    return 0
  }
}

/** An empty target ends a link, whatever parameters stand before it. */
function endLinksWithParameters({ _inputHandler: handler }: Internals): void {
  const set = handler.setHyperlink
  handler.setHyperlink = text => set.call(handler, text.indexOf(';') === text.length - 1 ? ';' : text)
}

/** The choice between 80 and 132 columns is the window's. What comes with it on every terminal still happens. */
function clearWithColumnMode({ _inputHandler: handler }: Internals): void {
  for (const final of ['h', 'l']) {
    handler._parser.registerCsiHandler({ prefix: '?', final }, ({ params, length }) => {
      if (params.subarray(0, length).includes(3)) {
        handler.eraseInDisplay(numbersOf(2), false)
        // Also takes the cursor home.
        handler.setScrollRegion(numbersOf(0))
      }
      return false
    })
  }
}

/** In origin mode rows count from the top margin. A cursor that waits to wrap stands in the last column. */
function reportCursorFromOrigin({ _inputHandler: handler, buffers, coreService }: Internals): void {
  for (const prefix of ['', '?']) {
    handler._parser.registerCsiHandler({ prefix, final: 'n' }, ({ params }) => {
      if (params[0] !== 6) return false
      const { x, y, ybase, scrollTop, lines } = buffers.active
      const row = Math.max(y - (coreService.decPrivateModes.origin ? scrollTop : 0), 0) + 1
      const column = Math.min(x + 1, lines.get(ybase)!.length)
      coreService.triggerDataEvent(`\x1b[${prefix}${row};${column}R`)
      return true
    })
  }
}

/** A cursor that was saved behind a full row comes back there, so that the next character overwrites nothing. */
function restorePendingWrap({ _inputHandler: handler, buffers }: Internals): void {
  const restore = handler.restoreCursor
  handler.restoreCursor = () => {
    restore.call(handler)
    const { active } = buffers
    active.x = Math.min(active.savedX, active.lines.get(active.ybase)!.length)
    return true
  }
}

function numbersOf(...values: number[]): SequenceNumbers {
  return {
    params: Int32Array.from(values),
    length: values.length,
    hasSubParams: () => false,
    getSubParams: () => null,
  }
}
