import { rowText } from '../../../../domain/terminals/row-text'
import { firstRowOf, type TerminalFrame } from '../frames/terminal-frame'

/** Nobody listens faster than this. */
const PAUSE_MS = 300

/**
 * The lines in view as text, for screen readers, which find nothing in a picture. They say each line that is added, but
 * not what is typed into the last one.
 */
export class SpokenLines {
  readonly #host: HTMLElement
  readonly #log = document.createElement('div')
  readonly #texts = new Map<bigint, Text>()
  #newest: TerminalFrame | undefined
  #pause: ReturnType<typeof setTimeout> | undefined

  constructor(host: HTMLElement) {
    this.#host = host
    this.#log.className = 'only-spoken'
    this.#log.role = 'log'
    this.#log.ariaRelevant = 'additions'
  }

  follow(frame: TerminalFrame): void {
    this.#newest = frame
    this.#pause ??= setTimeout(() => this.#write(linesOf(this.#newest!)), PAUSE_MS)
  }

  /** Its user has turned elsewhere, where other things are said. */
  leave(): void {
    clearTimeout(this.#pause)
    this.#pause = undefined
    this.#log.remove()
  }

  #write(lines: Map<bigint, string>): void {
    this.#pause = undefined
    for (const [row, text] of this.#texts) {
      if (lines.has(row)) continue
      text.parentElement!.remove()
      this.#texts.delete(row)
    }
    for (const [index, [row, line]] of [...lines].entries()) {
      const known = this.#texts.get(row)
      if (!known) this.#add(row, line, index)
      // Another text in its place would count as added.
      else if (known.data !== line) known.data = line
    }
    // What it holds by then is not said: at each turn to a terminal, that would be a whole screen.
    if (!this.#log.isConnected) this.#host.append(this.#log)
  }

  #add(row: bigint, line: string, index: number): void {
    const text = new Text(line)
    const element = document.createElement('div')
    element.append(text)
    this.#log.insertBefore(element, this.#log.children[index] ?? null)
    this.#texts.set(row, text)
  }
}

/** By the number of their last row: the first ones of a long line leave the view before it. */
function linesOf(frame: TerminalFrame): Map<bigint, string> {
  const { lines } = frame.grid
  const firstRow = firstRowOf(frame)
  const endRow = lines.findLastIndex(({ runs }) => runs.some(({ text }) => text.trim() !== '')) + 1
  const found = new Map<bigint, string>()
  let line = ''
  for (const [row, shown] of lines.slice(0, endRow).entries()) {
    line += rowText(shown)
    if (shown.wrapped && row + 1 < endRow) continue
    found.set(firstRow + BigInt(row), line.trimEnd())
    line = ''
  }
  return found
}
