import { isStroke } from '../../../kit/keys/pressed-strokes'
import { shell } from '../../../model/state/shell-store'
import { isApplicationMode } from '../frames/terminal-frame'
import type { TerminalScreen } from '../surface/terminal-screen'
import { wheelButton } from './mouse-buttons'
import type { MouseReport } from './mouse-report'
import { takeWholeRows, wheelDeltaRows, wheelNotches } from './wheel-rows'

interface WheelTarget {
  type(text: string): void
  /** Tells the program in the terminal. */
  report(report: MouseReport): void
}

/** A program that scrolls by itself gets no more in one frame, so that it can follow. */
const MOST_ROWS_FOR_PROGRAM = 4

/** Scrolls the view by the wheel, or the program in the terminal if that scrolls by itself. */
export class TerminalWheel {
  readonly #screen: TerminalScreen
  readonly #target: WheelTarget
  /** What was turned and is not scrolled yet. */
  #rows = 0
  #lastTurn: WheelEvent | undefined
  #frame: number | undefined
  #isScrolling = false

  constructor(screen: TerminalScreen, target: WheelTarget) {
    this.#screen = screen
    this.#target = target
  }

  turn(event: WheelEvent): void {
    const rowCount = this.#screen.frame?.grid.rows ?? 0
    const { terminalScrollSpeed } = shell.getState().preferences
    this.#lastTurn = event
    // A program knows for itself how far a notch scrolls.
    const isReported = this.#screen.frame?.grid.input?.wheelRouting === 'TERMINAL_WHEEL_ROUTING_MOUSE_REPORT'
    const notches = isReported ? wheelNotches(event) : undefined
    this.#rows +=
      notches ?? wheelDeltaRows(event, this.#screen.renderer.rowHeight, rowCount, terminalScrollSpeed)
    this.#scrollInNextFrame()
  }

  /** Scrolls by a screenful, as in other terminals. False for other keys, and where a program scrolls by itself. */
  pressKey(press: KeyboardEvent): boolean {
    const direction = isStroke(press, 'Shift+PageUp') ? -1 : isStroke(press, 'Shift+PageDown') ? 1 : 0
    const grid = this.#screen.frame?.grid
    if (direction === 0 || !grid || isApplicationMode(grid)) return false
    press.preventDefault()
    this.#rows += direction * (grid.rows - 1)
    this.#scrollInNextFrame()
    return true
  }

  /** Forgets what was turned and is not scrolled yet. */
  stop(): void {
    this.#rows = 0
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame)
    this.#frame = undefined
  }

  #scrollInNextFrame(): void {
    if (Math.abs(this.#rows) < 1 || this.#isScrolling) return
    this.#frame ??= requestAnimationFrame(() => {
      this.#frame = undefined
      void this.#scroll()
    })
  }

  async #scroll(): Promise<void> {
    const input = this.#screen.frame?.grid.input
    if (!input) return
    if (input.wheelRouting === 'TERMINAL_WHEEL_ROUTING_HOST_SCROLL') {
      // Whatever is turned until the answer is there becomes one request.
      this.#isScrolling = true
      await this.#screen.view.scrollBy(this.#takeRows())
      this.#isScrolling = false
    } else {
      const rows = this.#takeRows(MOST_ROWS_FOR_PROGRAM)
      const isUp = rows < 0
      for (let row = 0; row < Math.abs(rows); row++) {
        if (input.wheelRouting === 'TERMINAL_WHEEL_ROUTING_MOUSE_REPORT') this.#reportRow(isUp)
        else this.#target.type(`\x1b${input.applicationCursor ? 'O' : '['}${isUp ? 'A' : 'B'}`)
      }
    }
    this.#scrollInNextFrame()
  }

  #reportRow(isUp: boolean): void {
    const turn = this.#lastTurn!
    this.#target.report({ button: wheelButton(isUp, turn), isRelease: false, ...this.#screen.placeOf(turn) })
  }

  #takeRows(most?: number): number {
    const [rows, rest] = takeWholeRows(this.#rows, most)
    this.#rows = rest
    return rows
  }
}
