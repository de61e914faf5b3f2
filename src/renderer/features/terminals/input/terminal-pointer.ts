/*
 * Turns the pointer events of one viewport into text selection or into mouse reports for the
 * program in the terminal. A press decides which and stores it as the current gesture; moves and
 * the release act on that gesture only when they come from the same pointer. A plain click is held
 * back until the button goes up, so it can still become a selection. Moves without a gesture are
 * reported only while the pane has control.
 */
import type { TerminalInputState } from '../../../../domain/terminals/grid'
import type { CellPoint } from '../cell-point'
import { isApplicationMode } from '../frames/terminal-frame'
import { TerminalClickCounter } from '../selection/click-counter'
import { autoScrollRows, SelectionAutoScroller } from '../selection/selection-auto-scroller'
import type { TerminalScreen } from '../surface/terminal-screen'
import { movedButton, pressedButton } from './mouse-buttons'
import type { MouseReport } from './mouse-report'

interface PointerTarget {
  /** False when there is no link to press. */
  pressLink(press: PointerEvent): boolean
  /** Tells the program in the terminal. */
  report(report: MouseReport): void
  copy(text: string): void
  /** A pointer that only passes over a pane takes control from nobody. */
  hasControl(): boolean
}

type Gesture = { pointerId: number; origin: CellPoint } & (
  | { kind: 'selection' }
  /** The program learns of it when the button goes up, unless the pointer moves on and selects. */
  | { kind: 'click'; press: MouseReport }
  /** The program learns of all of it. */
  | { kind: 'reported' }
)

/** What one, two and three clicks select. */
const UNITS = ['cell', 'word', 'line'] as const

/** Lets the pointer select text, and use the program in the terminal if that asks for the mouse. */
export class TerminalPointer {
  readonly #viewport: HTMLElement
  readonly #screen: TerminalScreen
  readonly #target: PointerTarget
  /**
   * One abort takes away all the listeners, including the one on the window.
   */
  readonly #listening = new AbortController()
  readonly #clicks = new TerminalClickCounter()
  readonly #scroller: SelectionAutoScroller
  #gesture: Gesture | undefined
  /**
   * Kept from the last drag so that the scroller can ask for rows without a new event.
   */
  #pointerY = 0
  /**
   * Set by reported motion alone, not by presses or releases.
   */
  #reportedCell: CellPoint | undefined

  constructor(viewport: HTMLElement, screen: TerminalScreen, target: PointerTarget) {
    this.#viewport = viewport
    this.#screen = screen
    this.#target = target
    this.#scroller = new SelectionAutoScroller(
      () => this.#rowsToScroll(),
      rows => screen.scrollSelection(rows),
    )
    const { signal } = this.#listening
    viewport.addEventListener('pointerdown', event => this.#press(event), { signal })
    viewport.addEventListener('pointermove', event => this.#move(event), { signal })
    viewport.addEventListener('pointerup', event => this.#release(event), { signal })
    viewport.addEventListener('pointercancel', () => this.#cancel(), { signal })
    viewport.addEventListener('lostpointercapture', () => this.#cancel(), { signal })
    addEventListener('blur', () => this.#leaveWindow(), { signal })
  }

  close(): void {
    this.#listening.abort()
    this.#scroller.stop()
  }

  #press(event: PointerEvent): void {
    if (this.#target.pressLink(event)) return
    const { pointerId, timeStamp, detail, button, altKey } = event
    const { cell: origin } = this.#screen.placeOf(event)
    const clicks = button === 0 ? this.#clicks.register(origin, timeStamp, detail) : 1
    // A repeated click selects even where the program tracks the mouse: of a double click it is
    // told the first, while the second selects a word, UNITS[1].
    if (clicks > 1 || !this.#isForProgram(event)) {
      if (button !== 0) return
      this.#gesture = { kind: 'selection', pointerId, origin }
      this.#screen.startSelection(origin, UNITS[clicks - 1]!)
    } else {
      this.#screen.clearSelection()
      const press = this.#reportOf(event, pressedButton(event))
      // With Alt, or with another button, the press is reported at once, and the drag that follows
      // goes to the program instead of selecting.
      const isClick = button === 0 && !altKey
      this.#gesture = isClick
        ? { kind: 'click', pointerId, origin, press }
        : { kind: 'reported', pointerId, origin }
      if (!isClick) this.#target.report(press)
    }
    // Capture keeps moves and the release coming here when the pointer is dragged out of the
    // viewport.
    this.#viewport.setPointerCapture(pointerId)
  }

  #move(event: PointerEvent): void {
    const gesture = this.#gesture
    if (!gesture) {
      if (this.#isForProgram(event) && this.#target.hasControl()) this.#reportMotion(event)
      return
    }
    const { kind, origin, pointerId } = gesture
    if (pointerId !== event.pointerId) return
    if (kind === 'reported') {
      this.#reportMotion(event)
      return
    }
    const hasLeftOrigin = !isSameCell(this.#screen.placeOf(event).cell, origin)
    // A drag is no click, so the next press must not count as the second of a pair.
    if (hasLeftOrigin) this.#clicks.reset()
    if (kind === 'click') {
      if (!hasLeftOrigin) return
      // The held press is dropped here, so the program hears nothing of a click that became a
      // drag.
      this.#gesture = { kind: 'selection', pointerId, origin }
      this.#screen.startSelection(origin, 'cell')
    }
    this.#pointerY = event.clientY
    this.#screen.dragSelection(event)
    this.#scroller.start()
  }

  #release(event: PointerEvent): void {
    const gesture = this.#gesture
    if (gesture?.pointerId !== event.pointerId) return
    // Must be cleared here: lostpointercapture follows the release, and #cancel would clear the
    // finished selection if it still found a gesture.
    this.#gesture = undefined
    if (gesture.kind === 'selection') {
      this.#scroller.stop()
      this.#screen.dragSelection(event)
      this.#screen.endSelection()
      if (this.#screen.selectedText !== '') this.#target.copy(this.#screen.selectedText)
      return
    }
    // The program gets press and release of a click together, in this order.
    if (gesture.kind === 'click') this.#target.report(gesture.press)
    if (this.#modes?.mouseTracking === 'TERMINAL_MOUSE_TRACKING_PRESS') return
    this.#target.report({ ...this.#reportOf(event, pressedButton(event)), isRelease: true })
  }

  #cancel(): void {
    if (!this.#gesture) return
    this.#gesture = undefined
    this.#clicks.reset()
    this.#scroller.stop()
    this.#screen.clearSelection()
  }

  /** What is selected so far stays. */
  #leaveWindow(): void {
    // With the gesture gone, a later release or loss of capture leaves the selection alone.
    this.#gesture = undefined
    this.#scroller.stop()
    this.#screen.endSelection()
  }

  get #modes(): TerminalInputState | undefined {
    return this.#screen.frame?.grid.input
  }

  /** Shift, Control and Command keep the mouse for the pane. */
  #isForProgram({ shiftKey, ctrlKey, metaKey }: PointerEvent): boolean {
    return this.#screen.tracksMouse && !shiftKey && !ctrlKey && !metaKey
  }

  #reportMotion(event: PointerEvent): void {
    const { mouseTracking, mouseEncoding } = this.#modes!
    const isWanted =
      mouseTracking === 'TERMINAL_MOUSE_TRACKING_ANY_MOTION' ||
      (mouseTracking === 'TERMINAL_MOUSE_TRACKING_BUTTON_MOTION' && event.buttons !== 0)
    const report = this.#reportOf(event, movedButton(event))
    // Motion within one cell counts only when pixels are reported. The first motion always counts,
    // as no cell equals undefined.
    const hasMoved =
      mouseEncoding === 'TERMINAL_MOUSE_ENCODING_SGR_PIXELS' || !isSameCell(report.cell, this.#reportedCell)
    if (!isWanted || !hasMoved) return
    this.#reportedCell = report.cell
    this.#target.report(report)
  }

  #reportOf(event: PointerEvent, button: number): MouseReport {
    return { button, isRelease: false, ...this.#screen.placeOf(event) }
  }

  #rowsToScroll(): number {
    const { frame } = this.#screen
    if (!frame || isApplicationMode(frame.grid)) return 0
    const rows = autoScrollRows(this.#pointerY, this.#viewport.getBoundingClientRect(), frame.grid.rows)
    // Negative rows go up into the history. At an offset of 40n out of 40n, -2 becomes 0; at 39n
    // it stays -2. Downwards, the end is offset 0n.
    const isAtEnd =
      rows < 0 ? frame.offsetFromBottom === frame.maximumOffsetFromBottom : frame.offsetFromBottom === 0n
    return isAtEnd ? 0 : rows
  }
}

function isSameCell(one: CellPoint, other: CellPoint | undefined): boolean {
  return one.column === other?.column && one.row === other.row
}
