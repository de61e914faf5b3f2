import { TERMINAL_THEMES } from '../../../../domain/terminals/terminal-themes'
import { shell } from '../../../model/state/shell-store'
import type { CellPoint } from '../cell-point'
import { TerminalRenderer } from '../drawing/terminal-renderer'
import { firstRowOf, type TerminalFrame } from '../frames/terminal-frame'
import { terminalFrameCache, terminalFrameKey } from '../frames/terminal-frame-cache'
import { TerminalFramePresenter } from '../frames/terminal-frame-presenter'
import { TerminalView, type ViewRequests } from '../frames/terminal-view'
import { PaneSelection } from '../selection/pane-selection'
import { selectAll } from '../selection/select-all'
import type { SelectionUnit } from '../selection/selection-unit'
import type { TerminalSelection } from '../selection/terminal-selection'

interface ScreenOptions {
  paneId: string
  /** Called with each frame, just before it is painted. */
  onFrame(frame: TerminalFrame): void
  /** Called whenever the service is asked to move the view. */
  onScroll(): void
  onMetricsChange(): void
  onError(error: unknown): void
  /** Called when the terminal needs another canvas. */
  onCanvasLost(): void
}

/** What a pane shows of its terminal, and what is selected on it. */
export class TerminalScreen {
  readonly renderer: TerminalRenderer
  readonly view: TerminalView
  readonly #canvas: HTMLCanvasElement
  readonly #onFrame: (frame: TerminalFrame) => void
  readonly #cacheKey: string
  readonly #presenter: TerminalFramePresenter
  #remembered: TerminalFrame | undefined
  #selection: PaneSelection | undefined
  /** How many have been begun or dropped. */
  #selections = 0
  /** Where the pointer is while it selects: the text below it may move. */
  #drag: MouseEvent | undefined

  constructor(canvas: HTMLCanvasElement, options: ScreenOptions) {
    const { paneId, onMetricsChange, onError, onCanvasLost } = options
    const state = shell.getState()
    this.#canvas = canvas
    this.#onFrame = options.onFrame
    this.#cacheKey = terminalFrameKey(state, paneId)
    this.renderer = new TerminalRenderer(canvas, {
      preferences: state.preferences,
      theme: TERMINAL_THEMES[state.theme],
      onMetricsChange,
      onCanvasLost,
    })
    this.#presenter = new TerminalFramePresenter(frame => this.#draw(frame))
    const requests: ViewRequests = {
      subscribeTerminal: quilfen.subscribeTerminal,
      scrollTerminal(...request) {
        options.onScroll()
        return quilfen.scrollTerminal(...request)
      },
    }
    this.view = new TerminalView(paneId, requests, this.#presenter, onError)
  }

  /** Shows the terminal as it was seen last, until the service has sent how it is now. */
  open(): void {
    this.#remembered = terminalFrameCache.get(this.#cacheKey)
    if (this.#remembered) this.#presenter.replace(this.#remembered)
    void this.view.resubscribe()
  }

  /** The newest frame. It is painted within the next animation frame. */
  get frame(): TerminalFrame | undefined {
    return this.#presenter.newest
  }

  /** Whether the service has sent how the terminal is now. */
  get isCurrent(): boolean {
    return this.frame !== this.#remembered
  }

  /** Whether the program has asked to hear of the mouse. */
  get tracksMouse(): boolean {
    const tracking = this.frame?.grid.input?.mouseTracking
    return tracking !== undefined && tracking !== 'TERMINAL_MOUSE_TRACKING_NONE'
  }

  /** Where a pointer is: the cell below it, and the pixels from the view's corner. */
  placeOf({ clientX, clientY }: MouseEvent): { cell: CellPoint; pixel: { x: number; y: number } } {
    const { left, top } = this.#canvas.getBoundingClientRect()
    const fromCorner = (distance: number) => Math.max(0, Math.round(distance))
    return {
      cell: this.renderer.pointAt(clientX, clientY),
      pixel: { x: fromCorner(clientX - left), y: fromCorner(clientY - top) },
    }
  }

  /** The part of it that can be seen. */
  get selection(): TerminalSelection | undefined {
    return this.#selection?.visible
  }

  get selectedText(): string {
    return this.#selection?.text ?? ''
  }

  startSelection(cell: CellPoint, unit: SelectionUnit): void {
    this.#selections++
    this.#selection?.start(cell, unit)
    this.#showSelection()
  }

  /** Extends the selection to the pointer, and further while the view scrolls below it. */
  dragSelection(drag: MouseEvent): void {
    this.#drag = drag
    this.#selection?.extend(this.placeOf(drag).cell)
    this.#showSelection()
  }

  /** Scrolls below a drag. A selection has its text from what was drawn, so no frame may be left out. */
  scrollSelection(rows: number): Promise<boolean> {
    this.#presenter.drawNow()
    return this.view.scrollBy(rows)
  }

  endSelection(): void {
    this.#drag = undefined
    this.#selection?.endDrag()
    this.#showSelection()
  }

  clearSelection(): void {
    this.#selections++
    this.#drag = undefined
    this.#selection?.clear()
    this.#showSelection()
  }

  /** Any press in the terminal ends it. */
  async selectAll(): Promise<void> {
    this.clearSelection()
    const { frame } = this
    const begun = this.#selections
    const isWanted = () => begun === this.#selections
    const selection = await selectAll(this.view, isWanted)
    if (frame && frame.offsetFromBottom > 0n) await this.view.scrollToRow(firstRowOf(frame))
    else await this.view.scrollToLatest()
    if (selection && isWanted()) this.#selection?.take(selection)
    this.#showSelection()
  }

  close(): void {
    this.view.close()
    this.renderer.dispose()
  }

  #draw(frame: TerminalFrame): void {
    this.renderer.drawAfter(() => {
      this.renderer.render(frame.grid)
      this.#selection ??= new PaneSelection(frame)
      this.#selection.follow(frame, this.#drag && this.placeOf(this.#drag).cell)
      this.#showSelection()
      this.#onFrame(frame)
    })
    terminalFrameCache.set(this.#cacheKey, frame)
  }

  #showSelection(): void {
    this.renderer.setSelection(this.#selection?.visible)
  }
}
