import type { Quilfen } from '../../../../bridges/quilfen'
import type { TerminalFrameEvent } from '../../../../domain/service/service-event'
import type { TerminalSnapshot } from '../../../../domain/terminals/grid'
import { firstRowOf, frameFromSnapshot, type TerminalFrame } from './terminal-frame'
import type { TerminalFramePresenter } from './terminal-frame-presenter'

/** What a view asks of the service. */
export type ViewRequests = Pick<Quilfen, 'subscribeTerminal' | 'scrollTerminal'>

/** More rows than any scrollback has, so that they lead to one of its ends. */
export const ALL_ROWS = 2_147_483_647

/**
 * One pane's view of its terminal, which the service keeps together with the scrollback. The pane follows the changes
 * that the service sends, fetches the whole view when one does not fit, and has the service move it.
 */
export class TerminalView {
  readonly #paneId: string
  readonly #requests: ViewRequests
  readonly #presenter: TerminalFramePresenter
  readonly #onError: (error: unknown) => void
  #fetches = 0
  /** The newest change that did not fit while the whole view was on its way. */
  #missedSequence = 0n
  #isCatchingUp = false
  #openMoves = 0
  #lastMove: Promise<unknown> = Promise.resolve()
  #jump: Promise<void> | undefined
  /** The service's view has been moved, and the pane shows something else. */
  #isAway = false
  #isClosed = false

  constructor(
    paneId: string,
    requests: ViewRequests,
    presenter: TerminalFramePresenter,
    onError: (error: unknown) => void,
  ) {
    this.#paneId = paneId
    this.#requests = requests
    this.#presenter = presenter
    this.#onError = onError
  }

  close(): void {
    this.#isClosed = true
    this.#presenter.dispose()
  }

  receive(change: TerminalFrameEvent): void {
    if (this.#isAway) {
      // Whoever looked elsewhere has failed to come back.
      if (this.#openMoves === 0) void this.scrollToLatest()
      return
    }
    if (this.#presenter.present(change)) return
    this.#missedSequence = BigInt(change.outputSequence)
    if (!this.#isCatchingUp) this.#catchUp()
  }

  /** Fetches the whole view. A later fetch takes the place of an earlier one, whose answer is dropped. */
  async resubscribe(): Promise<void> {
    await this.#fetch(() => this.#requests.subscribeTerminal(this.#paneId))
  }

  /** Returns to the live screen. All who ask for it at one time share the way. */
  scrollToLatest(): Promise<void> {
    const isScrolled = (this.#presenter.newest?.offsetFromBottom ?? 0n) > 0n
    if (!this.#jump && (isScrolled || this.#isAway || this.#openMoves > 0)) {
      this.#jump = this.#fetch(() => this.#move(ALL_ROWS)).then(() => {
        this.#jump = undefined
      })
    }
    return this.#jump ?? Promise.resolve()
  }

  /** Positive rows lead towards the newest output. False when it failed. */
  async scrollBy(rows: number): Promise<boolean> {
    try {
      this.#show(frameFromSnapshot(await this.#move(rows)))
      return true
    } catch (error) {
      if (!this.#isClosed) this.#onError(error)
      return false
    }
  }

  /**
   * Moves the view and gives the frame found there, while the pane keeps its picture. Changes of other rows would not
   * fit that, so they are left out until a whole view is shown again.
   */
  async lookAt(rows: number): Promise<TerminalFrame> {
    const [frame] = await this.lookAlong([rows])
    return frame!
  }

  /** Each step begins where the one before has led. All are asked for at once, since each takes as long as the line. */
  async lookAlong(steps: readonly number[]): Promise<TerminalFrame[]> {
    this.#isAway = true
    const looks = () => steps.map(rows => this.#requests.scrollTerminal(this.#paneId, rows))
    return (await this.#inTurn(() => Promise.all(looks()))).map(frameFromSnapshot)
  }

  /** Shows the screenful that begins with a row, counted as in `firstRowOf`. */
  async scrollToRow(row: bigint): Promise<void> {
    let frame = await this.lookAt(0)
    // Output moves the live screen on between two requests, so the first step may miss the row.
    for (let step = 0; step < 2 && firstRowOf(frame) !== row; step++) {
      frame = await this.lookAt(Number(row - firstRowOf(frame)))
    }
    this.#show(frame)
  }

  /** One fetch at a time: while output floods, every change would otherwise make the answer on its way a late one. */
  async #catchUp(): Promise<void> {
    this.#isCatchingUp = true
    let isShown: boolean
    do {
      this.#missedSequence = 0n
      isShown = await this.#fetch(() => this.#requests.subscribeTerminal(this.#paneId))
    } while (isShown && this.#missedSequence > this.#presenter.newest!.sequence)
    this.#isCatchingUp = false
  }

  #move(rows: number): Promise<TerminalSnapshot> {
    return this.#inTurn(() => this.#requests.scrollTerminal(this.#paneId, rows))
  }

  /** Moves are requested one behind the other. */
  #inTurn<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    const move = this.#lastMove.then(() => {
      // The service would open the view again that the pane has given back.
      if (this.#isClosed) throw new Error('The pane has gone.')
      return ask()
    })
    this.#openMoves++
    const settle = () => {
      this.#openMoves--
    }
    this.#lastMove = move.then(settle, settle)
    return move
  }

  /** Whether its answer was shown. */
  async #fetch(request: () => Promise<TerminalSnapshot | null>): Promise<boolean> {
    const fetch = ++this.#fetches
    const isWanted = () => !this.#isClosed && fetch === this.#fetches
    try {
      const snapshot = await request()
      if (!isWanted()) return false
      if (!snapshot) throw new Error('ENTITY_NOT_FOUND: terminal pane is stale')
      this.#show(frameFromSnapshot(snapshot))
      return true
    } catch (error) {
      if (isWanted()) this.#onError(error)
      return false
    }
  }

  #show(frame: TerminalFrame): void {
    this.#isAway = false
    this.#presenter.replace(frame)
  }
}
