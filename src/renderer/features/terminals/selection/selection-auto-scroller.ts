const PAUSE_MS = 50
const MOST_ROWS = 4
const WIDEST_ZONE = 32

/** Scrolls as long as a drag stands at the view's edge, and until `scroll` fails. */
export class SelectionAutoScroller {
  readonly #rowsToScroll: () => number
  readonly #scroll: (rows: number) => Promise<boolean>
  #isActive = false
  #isScrolling = false
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(rowsToScroll: () => number, scroll: (rows: number) => Promise<boolean>) {
    this.#rowsToScroll = rowsToScroll
    this.#scroll = scroll
  }

  start(): void {
    this.#isActive = true
    if (this.#timer === undefined && !this.#isScrolling) {
      this.#timer = setTimeout(() => this.#tick(), PAUSE_MS)
    }
  }

  stop(): void {
    this.#isActive = false
    clearTimeout(this.#timer)
    this.#timer = undefined
  }

  async #tick(): Promise<void> {
    this.#timer = undefined
    const rows = this.#rowsToScroll()
    if (rows === 0) return
    this.#isScrolling = true
    const isScrolled = await this.#scroll(rows)
    this.#isScrolling = false
    if (this.#isActive && isScrolled) this.start()
  }
}

/** The rows to scroll for a pointer at `y`: more the nearer it is to an edge, negative at the upper one. */
export function autoScrollRows(y: number, view: { top: number; bottom: number }, rowCount: number): number {
  const zone = Math.min(WIDEST_ZONE, (view.bottom - view.top) / 4)
  if (zone <= 0 || rowCount < 2) return 0
  const intoTop = Math.max(0, view.top + zone - y) / zone
  const intoBottom = Math.max(0, y - view.bottom + zone) / zone
  const rows = Math.min(rowCount - 1, MOST_ROWS, Math.ceil(Math.max(intoTop, intoBottom) * MOST_ROWS))
  return intoTop > 0 ? -rows : rows
}
