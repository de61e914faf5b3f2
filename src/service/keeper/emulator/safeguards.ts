import { type Internals, IS_COMBINED, type Line } from './internals'

const LONGEST_LINK = 4096
const MOST_MARKS = 32

/** The emulator trusts programs where it runs for one user in one page. Here, one program could stop all terminals. */
export function addSafeguards(internals: Internals): void {
  keepLinksInCells(internals)
  limitRepetitions(internals)
  limitMarks(internals)
  repairEraseAbove(internals)
}

/**
 * The emulator follows each link with a marker, and every new line then costs time for every link on the screen and in
 * the scrollback. Here a link's id is its target itself, which lives as long as a cell that has it.
 */
function keepLinksInCells({ _oscLinkService: links }: Internals): void {
  links.registerLink = ({ uri }) => (uri.length <= LONGEST_LINK ? uri : 0)
  links.addLineToLink = () => {}
}

/** "Insert two thousand million lines" would be done line by line. More than a screen full changes nothing more. */
function limitRepetitions({ _inputHandler: handler, buffers }: Internals): void {
  for (const final of ['L', 'M', 'S', 'T', 'I', 'Z', 'b']) {
    handler._parser.registerCsiHandler({ final }, ({ params }) => {
      const { lines, ybase } = buffers.active
      const columns = lines.get(ybase)!.length
      const rows = lines.length - ybase
      params[0] = Math.min(params[0]!, final === 'b' ? rows * columns : Math.max(rows, columns))
      return false
    })
  }
}

/** A cell takes any number of combining marks, until there is no memory left. */
function limitMarks({ buffers }: Internals): void {
  const prototype = Object.getPrototypeOf(buffers.active.lines.get(0)) as Line
  if (limited.has(prototype)) return
  limited.add(prototype)
  const add = prototype.addCodepointToCell
  prototype.addCodepointToCell = function (column, code, width) {
    const isCombined = (this._data[column * 3]! & IS_COMBINED) !== 0
    if (isCombined && this._combined[column]!.length >= MOST_MARKS) return
    add.call(this, column, code, width)
  }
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

const limited = new WeakSet<Line>()
