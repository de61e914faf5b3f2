import headless, { type Terminal } from '@xterm/headless'
import type {
  TerminalCursor,
  TerminalCursorStyle,
  TerminalInputState,
  TerminalMouseEncoding,
  TerminalMouseTracking,
} from '../../../domain/terminals/grid'
import type { TerminalAppearance } from '../../../domain/terminals/terminal-requests'
import { type CellStyle, CellStyles } from './cell-styles'
import { keepGraphemesInCells } from './grapheme-cells'
import {
  BACKGROUND_BITS,
  CODE_POINT,
  COLOR_MODE,
  FOREGROUND_BITS,
  type Internals,
  IS_COMBINED,
  internalsOf,
  type Line,
  type ScreenBuffer,
  WIDTH_SHIFT,
} from './internals'
import { LinkTargets } from './link-targets'
import { addRepairs } from './repairs'
import { addSafeguards } from './safeguards'
import { Scrollback } from './scrollback'
import { fillScrollback, lineOf, resizeScreen } from './scrolled-lines'
import { WholeCharacters } from './whole-characters'

export interface EmulatorListener {
  /** The emulator replies to what the program has asked. */
  answered(text: string): void
  rang(): void
  titled(title: string): void
}

export interface EmulatorCell {
  column: number
  columns: 1 | 2
  code: number
  /** Where one code point is not all. */
  text: string | undefined
  style: CellStyle
}

/** One terminal's screen and scrollback. Rows are counted from the oldest one that is kept. */
export class Emulator {
  private readonly terminal: Terminal
  private readonly internals: Internals
  private readonly styles = new CellStyles()
  private readonly links = new LinkTargets()
  private readonly characters = new WholeCharacters()
  private screen: ScreenBuffer
  private readonly scrollback: Scrollback
  private changed = wholeScreen()

  constructor(columns: number, rows: number, scrollbackLines: number, listener: EmulatorListener) {
    this.terminal = new headless.Terminal({
      cols: columns,
      rows,
      scrollback: 0,
      allowProposedApi: true,
      logLevel: 'off',
    })
    this.internals = internalsOf(this.terminal)
    this.screen = this.internals.buffers.active
    keepGraphemesInCells(this.terminal, this.internals)
    addSafeguards(this.internals, this.links)
    addRepairs(this.internals)
    this.scrollback = new Scrollback(scrollbackLines)
    fillScrollback(this.terminal, this.internals, this.scrollback)
    this.terminal.onData(text => listener.answered(text))
    this.terminal.onBell(() => listener.rang())
    this.terminal.onTitleChange(title => listener.titled(title))
  }

  get columns(): number {
    return this.terminal.cols
  }

  get rows(): number {
    return this.terminal.rows
  }

  /** How many rows stand above the screen. */
  get scrollbackRows(): number {
    return this.isAlternateScreen ? 0 : this.scrollback.rows
  }

  /** How many rows have left the scrollback since the start. */
  get discardedRows(): number {
    return this.scrollback.discarded
  }

  get isAlternateScreen(): boolean {
    return this.screen !== this.internals.buffers.normal
  }

  /** The program asks that nothing is shown until its picture is complete. */
  get isPicturePending(): boolean {
    return this.terminal.modes.synchronizedOutputMode
  }

  /** Takes effect at once, unlike the emulator's own `write`, which waits for a timer. */
  parse(output: Uint8Array): void {
    const { _inputHandler: handler, buffers } = this.internals
    handler.parse(this.characters.take(output))
    if (buffers.active === this.screen) {
      const { start, end } = handler._dirtyRowTracker
      if (start < this.changed.first) this.changed.first = start
      if (end > this.changed.last) this.changed.last = end
    } else {
      this.screen = buffers.active
      this.changed = wholeScreen()
    }
  }

  /** The rows that may have changed since the last call, counted from the top of the screen, both included. */
  takeChangedRows(): { first: number; last: number } {
    const { first, last } = this.changed
    this.changed = { first: Number.POSITIVE_INFINITY, last: -1 }
    return { first, last: Math.min(last, this.rows - 1) }
  }

  /**
   * Wraps long lines anew. Answers where the followed rows of the scrollback stand then: 0 for those that are lost.
   */
  resize(columns: number, rows: number, followed: readonly number[]): number[] {
    const places = followed.map(row => this.placeOf(row))
    resizeScreen(this.terminal, this.internals, this.scrollback, columns, rows)
    this.changed = wholeScreen()
    return places.map(({ line, cells }) => {
      const row = this.firstRowOf(line)
      return row === undefined ? 0 : row + Math.floor(cells / this.columns)
    })
  }

  setScrollback(lines: number): void {
    this.scrollback.limit = lines
  }

  /** Holds until a program chooses a style. */
  setDefaultCursorStyle(style: TerminalAppearance['defaultCursorStyle']): void {
    this.terminal.options.cursorStyle = style
  }

  cursor(): TerminalCursor {
    const { cursorStyle, cursorBlink } = this.internals.coreService.decPrivateModes
    const { options } = this.terminal
    const pendingWrap = this.screen.x >= this.columns
    return {
      column: pendingWrap ? this.columns - 1 : this.screen.x,
      row: this.scrollbackRows + this.screen.y,
      style: CURSOR_STYLES[cursorStyle ?? options.cursorStyle ?? 'block'],
      blinking: cursorBlink ?? options.cursorBlink ?? false,
      visible: !this.internals.coreService.isCursorHidden,
      pendingWrap,
    }
  }

  /** Of the mouse, and of whether the terminal has the keyboard. */
  stopReports(): void {
    this.internals.coreMouseService.activeProtocol = 'NONE'
    this.internals.coreService.decPrivateModes.sendFocus = false
  }

  inputState(): TerminalInputState {
    const { modes } = this.terminal
    const isAlternate = this.isAlternateScreen
    return {
      wheelRouting:
        modes.mouseTrackingMode !== 'none'
          ? 'TERMINAL_WHEEL_ROUTING_MOUSE_REPORT'
          : isAlternate
            ? 'TERMINAL_WHEEL_ROUTING_ALTERNATE_SCROLL'
            : 'TERMINAL_WHEEL_ROUTING_HOST_SCROLL',
      mouseTracking: MOUSE_TRACKING[modes.mouseTrackingMode],
      mouseEncoding: MOUSE_ENCODINGS[this.internals.coreMouseService.activeEncoding],
      applicationCursor: modes.applicationCursorKeysMode,
      bracketedPaste: modes.bracketedPasteMode,
      focusReporting: modes.sendFocusMode,
    }
  }

  /** Whether the row's line goes on in the next row. */
  isWrapped(row: number): boolean {
    return row + 1 < this.scrollbackRows + this.rows && this.continues(row + 1)
  }

  /**
   * Puts the row's characters into `cells`, whose objects are used again, and answers how many there are. Blank ones
   * at the end that look like nothing are left out.
   */
  readRow(row: number, cells: EmulatorCell[]): number {
    const line = this.line(row)
    const { _data: data, _combined: combined, _extendedAttrs: extendedAttributes } = line
    let end = line.length
    while (end > 0 && looksEmpty(data, (end - 1) * 3)) end -= 1
    let count = 0
    for (let column = 0; column < end; ) {
      const content = data[column * 3]!
      const foreground = data[column * 3 + 1]!
      const background = data[column * 3 + 2]!
      const extended = background & BACKGROUND_BITS.hasExtended ? extendedAttributes[column] : undefined
      const hyperlink = extended?._urlId ? this.links.find(extended._urlId) : ''
      const style = this.styles.find(foreground, background, extended?._ext ?? 0, hyperlink)
      const columns = content >>> WIDTH_SHIFT === 2 ? 2 : 1
      const code = content & CODE_POINT || 0x20
      const text = content & IS_COMBINED ? combined[column] : undefined
      const cell = cells[count]
      if (cell) {
        cell.column = column
        cell.columns = columns
        cell.code = code
        cell.text = text
        cell.style = style
      } else {
        cells.push({ column, columns, code, text, style })
      }
      count += 1
      column += columns
    }
    return count
  }

  /** Plain text, without the blank lines at the end. */
  lastLines(count: number): string[] {
    const lines: string[] = []
    for (let row = this.scrollbackRows + this.rows - 1; row >= 0 && lines.length < count; row--) {
      const line = this.line(row).translateToString(true)
      if (line !== '' || lines.length > 0) lines.unshift(line)
    }
    return lines
  }

  /** Handlers of the same number are asked from the newest to the oldest until one answers true. */
  onOperatingSystemCommand(number: number, handle: (data: string) => boolean): void {
    this.terminal.parser.registerOscHandler(number, handle)
  }

  /** For queries of the form CSI ? number n. */
  onPrivateStatusQuery(query: number, answer: () => void): void {
    this.terminal.parser.registerCsiHandler({ prefix: '?', final: 'n' }, ([asked]) => {
      if (asked !== query) return false
      answer()
      return true
    })
  }

  /** Gives its memory back. Nothing can be read any more. */
  close(): void {
    this.scrollback.close()
  }

  /** Whether the row continues the one above. */
  private continues(row: number): boolean {
    return row < this.scrollbackRows ? this.scrollback.isWrapped(row) : this.line(row).isWrapped
  }

  /** Of a row that is to be found again: its line, counted upwards from the cursor's, and how far it is into that. */
  private placeOf(row: number): { line: number; cells: number } {
    let line = 0
    for (let below = this.cursor().row; below > row; below--) if (!this.continues(below)) line += 1
    let first = row
    while (first > 0 && this.continues(first)) first -= 1
    return { line, cells: (row - first) * this.columns }
  }

  private firstRowOf(line: number): number | undefined {
    let above = line
    for (let row = this.cursor().row; row >= 0; row--) {
      if (this.continues(row)) continue
      if (above === 0) return row
      above -= 1
    }
    return undefined
  }

  private line(row: number): Line {
    const { scrollbackRows, screen } = this
    if (row < scrollbackRows) return lineOf(this.scrollback.read(row), screen, this.columns)
    // The alternate screen may have rows above it, which nobody ever sees.
    return screen.lines.get(screen.ybase + row - scrollbackRows)!
  }
}

function wholeScreen() {
  return { first: 0, last: Number.POSITIVE_INFINITY }
}

function looksEmpty(data: Uint32Array, start: number): boolean {
  const character = data[start]! & (CODE_POINT | IS_COMBINED)
  return (
    (character === 0 || character === 0x20) &&
    (data[start + 1]! & VISIBLE_FOREGROUND) === 0 &&
    (data[start + 2]! & VISIBLE_BACKGROUND) === 0
  )
}

/** What can be seen of a cell without a character. */
const VISIBLE_FOREGROUND = FOREGROUND_BITS.inverse | FOREGROUND_BITS.underline | FOREGROUND_BITS.strikethrough
const VISIBLE_BACKGROUND = COLOR_MODE | BACKGROUND_BITS.overline | BACKGROUND_BITS.hasExtended

const CURSOR_STYLES = {
  block: 'TERMINAL_CURSOR_STYLE_BLOCK',
  bar: 'TERMINAL_CURSOR_STYLE_BAR',
  underline: 'TERMINAL_CURSOR_STYLE_UNDERLINE',
} as const satisfies Record<string, TerminalCursorStyle>

const MOUSE_TRACKING: Record<Terminal['modes']['mouseTrackingMode'], TerminalMouseTracking> = {
  none: 'TERMINAL_MOUSE_TRACKING_NONE',
  x10: 'TERMINAL_MOUSE_TRACKING_PRESS',
  vt200: 'TERMINAL_MOUSE_TRACKING_PRESS_RELEASE',
  drag: 'TERMINAL_MOUSE_TRACKING_BUTTON_MOTION',
  any: 'TERMINAL_MOUSE_TRACKING_ANY_MOTION',
}

const MOUSE_ENCODINGS: Record<Internals['coreMouseService']['activeEncoding'], TerminalMouseEncoding> = {
  DEFAULT: 'TERMINAL_MOUSE_ENCODING_LEGACY',
  SGR: 'TERMINAL_MOUSE_ENCODING_SGR',
  SGR_PIXELS: 'TERMINAL_MOUSE_ENCODING_SGR_PIXELS',
}
