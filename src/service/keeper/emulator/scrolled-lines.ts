import type { Terminal } from '@xterm/headless'
import type { Internals, Line, ScreenBuffer } from './internals'
import type { Row } from './row-block'
import type { Scrollback } from './scrollback'

/** Hands over what leaves the top of the screen, for which the emulator itself keeps no room. */
export function fillScrollback(terminal: Terminal, internals: Internals, scrollback: Scrollback): void {
  const { buffers, _bufferService: service, _inputHandler: handler } = internals
  const { scroll } = service
  service.scroll = (attributes, isWrapped) => {
    const { active, normal } = buffers
    if (active === normal && normal.scrollTop === 0) scrollback.add(normal.lines.get(0)!)
    scroll.call(service, attributes, isWrapped)
  }
  const erase = handler.eraseInDisplay
  handler.eraseInDisplay = (numbers, respectProtect) => {
    if (numbers.params[0] === 3 && buffers.active === buffers.normal) scrollback.clear()
    return erase.call(handler, numbers, respectProtect)
  }
  let { normal } = buffers
  terminal.buffer.onBufferChange(() => {
    if (buffers.normal === normal) return
    // Nothing else tells of a full reset. The rows of the screen have gone, too.
    normal = buffers.normal
    scrollback.clear()
    scrollback.discarded += terminal.rows
  })
}

/** Wraps long lines anew. What may come back onto the screen, or goes on there, the emulator wraps with it. */
export function resizeScreen(
  terminal: Terminal,
  { buffers: { normal }, optionsService }: Internals,
  scrollback: Scrollback,
  columns: number,
  rows: number,
): void {
  const { cols: oldColumns, rows: oldRows } = terminal
  const last = scrollback.takeLast((oldRows + rows) * Math.ceil(columns / oldColumns))
  const makeRoom = (scrollbackRows: number) => {
    // The public option would resize the screen at once.
    optionsService.rawOptions.scrollback = scrollbackRows
    normal.lines.maxLength = terminal.rows + scrollbackRows
  }
  // A wide character may leave a column of each row free.
  makeRoom((last.length + oldRows) * Math.ceil(oldColumns / Math.max(columns - 1, 1)))
  normal.lines.splice(0, 0, ...last.map(row => lineOf(row, normal, oldColumns)))
  moveScreen(normal, last.length)

  terminal.resize(columns, rows)

  if (terminal.cols !== oldColumns) scrollback.wrapAnew(oldColumns, terminal.cols)
  for (let row = 0; row < normal.ybase; row++) scrollback.keep(normal.lines.get(row)!)
  normal.lines.trimStart(normal.ybase)
  moveScreen(normal, -normal.ybase)
  makeRoom(0)
}

function moveScreen(buffer: ScreenBuffer, rows: number): void {
  buffer.ybase += rows
  buffer.ydisp = buffer.ybase
  buffer.savedY += rows
}

export function lineOf(row: Row, { lines }: ScreenBuffer, columns: number): Line {
  const EmulatorLine = lines.get(0)!.constructor as new (columns: number) => Line
  const line = new EmulatorLine(columns)
  line._data.set(row._data)
  line.isWrapped = row.isWrapped
  Object.assign(line._combined, row._combined)
  Object.assign(line._extendedAttrs, row._extendedAttrs)
  return line
}
