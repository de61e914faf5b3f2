/*
 * Joins a pane's DOM elements to one terminal, from the constructor until close(). Service events
 * reach the screen, which hands each drawn frame to #followFrame and so to typing, links, search,
 * spoken lines and the scroll position. Keys, presses and wheel turns go the other way, through
 * the input and the wheel. The shell store supplies the control lease and the selected pane, and
 * both are read anew whenever they are needed. One abort signal removes the DOM listeners and
 * tells late async work that the pane is closed, so a closed instance cannot be used again.
 */
import { createStore } from 'zustand/vanilla'
import { shallow } from 'zustand/vanilla/shallow'
import type { ServiceEvent } from '../../../../domain/service/service-event'
import { isControlLeaseError, isEntityNotFoundError } from '../../../../domain/service/service-failures'
import type { ControlLease } from '../../../../domain/terminals/control-lease'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../../locales/i18n'
import { leaveByTab } from '../../../kit/keys/leave-by-tab'
import { subscribeServiceEvent } from '../../../model/events/service-events'
import { PointerClaim } from '../../../model/leases/pointer-claim'
import { leaseForTab, recoverTerminalInput } from '../../../model/leases/tab-control'
import { resizeTerminalBatched, resizeTerminalUnder } from '../../../model/panes/terminal-sizes'
import { frontLeafId } from '../../../model/selection/front-view'
import { focusPane } from '../../../model/selection/select-terminals'
import type { ShellState } from '../../../model/state/shell-state'
import { shell } from '../../../model/state/shell-store'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { takeFileDrops } from '../drops/file-drop'
import type { TerminalFrame } from '../frames/terminal-frame'
import { connectClipboard } from '../input/pane-clipboard'
import { TerminalInput } from '../input/terminal-input'
import { TerminalPointer } from '../input/terminal-pointer'
import { TerminalWheel } from '../input/terminal-wheel'
import { PaneLinks } from '../links/pane-links'
import { type ScrollPosition, scrollPositionOf } from '../scrolling/scroll-position'
import { TerminalSearch } from '../search/terminal-search'
import { ResizeSettler } from '../sizing/resize-settler'
import { TerminalSize } from '../sizing/terminal-size'
import { keepAppearance } from './keep-appearance'
import { PaneCover } from './pane-cover'
import { SpokenLines } from './spoken-lines'
import { TerminalScreen } from './terminal-screen'

interface PaneElements {
  host: HTMLElement
  viewport: HTMLElement
  canvas: HTMLCanvasElement
  /** Takes the typing. */
  keyboard: HTMLElement
}

/** Connects the elements of a pane with its terminal, until it is closed. */
export class OpenTerminal {
  readonly search: TerminalSearch
  /**
   * The values are placeholders until the first frame. The store stays the same object, so an
   * indicator can subscribe to it before there is a picture.
   */
  readonly scrollPosition = createStore<ScrollPosition>(() => ({ offset: 0, maximum: 0, rows: 1 }))
  readonly #paneId: string
  readonly #elements: PaneElements
  readonly #screen: TerminalScreen
  readonly #size: TerminalSize
  readonly #settler: ResizeSettler
  readonly #cover: PaneCover
  readonly #spokenLines: SpokenLines
  readonly #input: TerminalInput
  readonly #links: PaneLinks
  readonly #wheel: TerminalWheel
  readonly #pointer: TerminalPointer
  /**
   * Its signal removes the listeners added with it, and #fit, #reportFocus and #recover check it
   * after something asynchronous.
   */
  readonly #listening = new AbortController()
  /**
   * Ends what takes no signal: store subscriptions, service events, appearance and file drops.
   */
  readonly #stops: (() => void)[]
  /**
   * Resolved by the first frame that is not the remembered one; resolving it again does nothing.
   * If the pane closes earlier it stays pending, and #reportFocus never goes on.
   */
  readonly #becameCurrent = Promise.withResolvers<void>()
  /** Settles when all is selected that is to be. */
  #selecting: Promise<void> | undefined

  /** `onCanvasLost` hears when the terminal has to be opened again on another canvas. */
  constructor(
    paneId: string,
    elements: PaneElements,
    onCanvasLost: () => void,
    onAwaited: (isAwaited: boolean) => void,
  ) {
    this.#paneId = paneId
    this.#elements = elements
    // These callbacks name fields that are assigned further down. That works because they read
    // them when called, and nothing is opened before the constructor's last line.
    this.#screen = new TerminalScreen(elements.canvas, {
      paneId,
      onFrame: frame => {
        // Even a remembered frame ends the waiting. A later "not found" error starts it again.
        onAwaited(false)
        this.#followFrame(frame)
      },
      onScroll: () => this.#input.dropPrediction(),
      onMetricsChange: () => this.#settler.request(),
      onError: error => {
        // A pane is without a terminal only until its folder answers.
        if (isEntityNotFoundError(error)) onAwaited(true)
        this.#recover(error)
      },
      onCanvasLost,
    })
    this.search = new TerminalSearch(this.#screen.view, this.#screen.renderer)
    const propose = () => this.#screen.renderer.proposeDimensions()
    this.#size = new TerminalSize({
      propose,
      // Looked up at each call, since the lease can change hands while the pane is open.
      lease: () => leaseOf(shell.getState(), paneId),
      isLayoutDragged,
      sendUnder: (leaseEpoch, size) => resizeTerminalUnder(leaseEpoch, { paneId, ...size }),
      send: size => resizeTerminalBatched({ paneId, ...size }),
    })
    this.#settler = new ResizeSettler(propose, () => this.#fit())
    this.#cover = new PaneCover(elements.host, () => this.#reportFocus())
    this.#spokenLines = new SpokenLines(elements.host)
    this.#input = new TerminalInput(elements.keyboard, paneId, this.#screen, this.#size)
    this.#links = new PaneLinks(paneId, elements.viewport, this.#screen)
    this.#wheel = new TerminalWheel(this.#screen, this.#input)
    this.#pointer = new TerminalPointer(elements.viewport, this.#screen, {
      pressLink: press => this.#links.press(press),
      report: report => this.#input.report(report),
      copy: text => this.#copy(text),
      hasControl: () => leaseOf(shell.getState(), paneId)?.role === 'CONTROLLER',
    })
    // The first two subscriptions fire at once and use the input, the size, the screen and the
    // spoken lines, so those have to exist by now.
    this.#stops = [
      this.#followLease(),
      this.#showSelection(),
      keepAppearance(paneId, elements.host, this.#screen.renderer, {
        onMetricsChange: () => this.#settler.request(),
        onError: error => this.#recover(error),
      }),
      subscribeServiceEvent(event => this.#followService(event)),
      takeFileDrops(elements.host, paneId, {
        select: () => this.#select(),
        type: text => this.#input.insert(text),
      }),
    ]
    this.#followSize()
    this.#takeKeys()
    this.#takePointer()
    // Comes last: a remembered frame may be drawn from here on, and #followFrame needs all the
    // parts above.
    this.#screen.open()
  }

  /** Gives the keyboard to the terminal. */
  focus(): void {
    // Without preventScroll the browser could scroll the layout to bring the element into view.
    this.#elements.keyboard.focus({ preventScroll: true })
  }

  scrollToLatest(): void {
    void this.#screen.view.scrollToLatest()
    this.focus()
  }

  close(): void {
    // Comes first, so that errors raised while the parts are closing are no longer shown as
    // something to recover from.
    this.#listening.abort()
    // What is being composed goes out first.
    this.#input.close()
    this.#pointer.close()
    this.#links.close()
    this.search.close()
    this.#wheel.stop()
    this.#settler.dispose()
    this.#cover.close()
    this.#spokenLines.leave()
    for (const stop of this.#stops) stop()
    // Comes after the subscriptions have ended, so that no event or change of theme reaches a
    // renderer that is already disposed.
    this.#screen.close()
    // The pane may be gone already.
    quilfen.unsubscribeTerminal(this.#paneId).catch(() => {})
  }

  get #isSelected(): boolean {
    return frontLeafId(shell.getState()) === this.#paneId
  }

  #followLease(): () => void {
    // Compared field by field: a new lease object with the same contents does not fire. A
    // controller's lease with epoch 7 gives the input 7; any other role, or no lease, gives it
    // null.
    return shell.subscribe(
      state => leaseOf(state, this.#paneId),
      lease => {
        this.#input.setLease(lease?.role === 'CONTROLLER' ? lease.epoch : null)
        void this.#fit()
      },
      { equalityFn: shallow, fireImmediately: true },
    )
  }

  #showSelection(): () => void {
    return shell.subscribe(
      state => frontLeafId(state) === this.#paneId,
      isSelected => {
        // On the first call there is no frame yet. The spoken lines of a selected pane then begin
        // with #followFrame.
        const { renderer, frame } = this.#screen
        renderer.setFocused(isSelected)
        if (!isSelected) this.#spokenLines.leave()
        else if (frame) this.#spokenLines.follow(frame)
      },
      { fireImmediately: true },
    )
  }

  /**
   * Every open pane hears the events of all panes, so a frame has to be matched by its pane id.
   */
  #followService(event: ServiceEvent): void {
    if (event.kind === 'terminalFrame') {
      if (event.paneId === this.#paneId) this.#screen.view.receive(event)
    } else if (event.kind === 'stateChanged' && event.reason === 'RESYNC_REQUIRED') {
      // The prediction was made upon a screen that is about to be sent anew.
      this.#input.dropPrediction()
      void this.#screen.view.resubscribe()
      // The terminal may not have been there to take its size.
      void this.#fit()
    } else if (event.kind === 'fileChanged') {
      this.#links.forgetFiles()
    }
  }

  #followFrame(frame: TerminalFrame): void {
    this.#input.follow(frame)
    this.#links.follow(frame)
    this.search.follow(frame)
    if (this.#isSelected) this.#spokenLines.follow(frame)
    const position = scrollPositionOf(frame)
    // The position is a new object for each frame, and setting it would wake the subscribers each
    // time. Two frames in a row with offset 0, maximum 120 and 24 rows set it once.
    if (!shallow(position, this.scrollPosition.getState())) this.scrollPosition.setState(position)
    this.#cover.pictureIsThere()
    // A remembered frame does not count, as it shows the terminal as it was earlier.
    if (this.#screen.isCurrent) this.#becameCurrent.resolve()
  }

  #followSize(): void {
    const { signal } = this.#listening
    // It also fires soon after observe() for an element that has a size, which brings the first
    // request. The renderer fills the room at once, while the terminal's new size waits for the
    // settler.
    const room = new ResizeObserver(() => {
      this.#screen.renderer.fillRoom()
      this.#settler.request()
    })
    room.observe(this.#elements.viewport)
    signal.addEventListener('abort', () => room.disconnect())
    // A drag of the layout may have ended.
    const afterDrag = () => requestAnimationFrame(() => this.#fit())
    // The frame's delay lets other handlers of the same event end the drag first; until then
    // isLayoutDragged() would still say yes. A drag can also end by the window losing focus,
    // without a pointerup.
    for (const end of ['pointerup', 'pointercancel', 'blur']) addEventListener(end, afterDrag, { signal })
    addEventListener('focus', () => this.#takeSizeBack(), { signal })
  }

  /** Another window that shows the pane has the same control, and may have set a size of its own. */
  #takeSizeBack(): void {
    const grid = this.#screen.frame?.grid
    // Goes before the fit, so that it starts from the grid the terminal has now and not from what
    // this window sent last.
    if (grid) this.#size.adopt(grid)
    void this.#fit()
  }

  async #fit(): Promise<void> {
    const isFitting = await this.#size.synchronize()
    // After close() the cover must not hear of a size: it would ask for an animation frame that
    // nobody cancels.
    if (!isFitting || this.#listening.signal.aborted) return
    this.#cover.sizeIsRight()
  }

  #takeKeys(): void {
    const { keyboard, viewport } = this.#elements
    const { signal } = this.#listening
    // Keys that scroll are taken first, then the stroke that leaves by Tab, and the program gets
    // the rest.
    const followKey = (press: KeyboardEvent) => {
      if (this.#wheel.pressKey(press)) return
      // Typing returns to the live screen, and what is left of a turn of the wheel would lead away from it.
      this.#wheel.stop()
      if (!leaveByTab(press)) this.#input.pressKey(press)
    }
    keyboard.addEventListener('focus', () => this.#input.followCursor(), { signal })
    // By the window's menu. The element that has the keyboard holds none of the terminal's text.
    const selectAll = (event: Event) => {
      event.preventDefault()
      this.#selectAll()
    }
    keyboard.addEventListener('selectstart', selectAll, { signal })
    // Connected before followKey is added: listeners on one element run in the order they were
    // added, so the clipboard sees a stroke first.
    connectClipboard(
      keyboard,
      {
        selectedText: () => this.#screen.selectedText,
        copySelection: () => void this.#copySelection(),
        paste: text => this.#input.paste(text),
        pasteClipboard: () => this.#input.pasteClipboard(),
        selectAll: () => this.#selectAll(),
        pastesAt: element =>
          element instanceof Node && viewport.contains(element) && !this.#screen.tracksMouse,
      },
      signal,
    )
    // The program gets the keys that the clipboard has left.
    keyboard.addEventListener('keydown', followKey, { signal })
  }

  #selectAll(): void {
    // The terminal may be lost on the way. Whoever shows its machine tells of that.
    this.#selecting = this.#screen.selectAll().catch(() => {})
  }

  async #copySelection(): Promise<void> {
    // Selecting all clears the old selection at once and has its text only at the end. A copy that
    // follows quickly finds '' and waits here; with nothing under way, the wait ends immediately.
    if (this.#screen.selectedText === '') await this.#selecting
    const { selectedText } = this.#screen
    // Still empty if the selection was dropped meanwhile. The clipboard then keeps what it had.
    if (selectedText !== '') this.#copy(selectedText)
  }

  /** A remembered picture may tell of a program that has asked for it earlier. */
  async #reportFocus(): Promise<void> {
    const { keyboard } = this.#elements
    const { signal } = this.#listening
    // The cover calls this once, when it lifts, so the listeners below are added once. They are
    // added late because a report must answer to the current state of the program.
    await this.#becameCurrent.promise
    // The keyboard may have been here before the listeners were, and no focus event would tell of
    // it.
    if (!signal.aborted && document.activeElement === keyboard) this.#input.reportFocus(true)
    keyboard.addEventListener('focus', () => this.#input.reportFocus(true), { signal })
    keyboard.addEventListener('blur', () => this.#input.reportFocus(false), { signal })
  }

  #takePointer(): void {
    const { viewport } = this.#elements
    const { signal } = this.#listening
    const claim = new PointerClaim<string | null>()
    viewport.addEventListener(
      'pointerdown',
      ({ button }) => {
        this.focus()
        // Not every press leads to a claim; without one there is no promise and no failure to
        // show.
        claim.claimFromPointer(button, () => this.#input.takeControl())?.catch(showFitFailure)
      },
      { signal },
    )
    // The browser would take the keyboard away after a press.
    viewport.addEventListener('mousedown', event => event.preventDefault(), { signal })
    // Capturing gets the turn before any element inside the viewport, and preventDefault() works
    // only in a listener that is not passive.
    viewport.addEventListener(
      'wheel',
      event => {
        event.preventDefault()
        event.stopPropagation()
        if (!this.#isSelected) focusPane(this.#paneId)
        this.#wheel.turn(event)
      },
      { signal, capture: true, passive: false },
    )
  }

  #select(): void {
    if (!this.#isSelected) focusPane(this.#paneId)
    this.focus()
  }

  #copy(text: string): void {
    quilfen.writeClipboardText(text).catch(error => this.#recover(error))
  }

  #recover(error: unknown): void {
    // A pane that is closed has no input left to recover.
    if (!this.#listening.signal.aborted) void recoverTerminalInput(error)
  }
}

/**
 * A lease belongs to a tab, so the panes of one tab share it. A pane that is no longer in the
 * snapshot gives an undefined tab id.
 */
function leaseOf(state: ShellState, paneId: string): ControlLease | null {
  return leaseForTab(state.currentLease, findPaneInSnapshot(state.snapshot, paneId)?.tab.id)
}

/** Whether a sidebar's edge or a divider is being dragged. */
function isLayoutDragged(): boolean {
  // The two kinds of drag leave different traces: a sidebar's is a class on the body, a divider's
  // is a preview in the store.
  const isSidebarDragged = document.body.matches('.is-resizing-left-rail, .is-resizing-file-sidebar')
  return isSidebarDragged || shell.getState().splitRatioPreviews.size > 0
}

/**
 * Failing to get control is passed over in silence; any other failure gets a toast.
 */
function showFitFailure(failure: unknown): void {
  if (!isControlLeaseError(failure)) showErrorToast(t('shell.terminal.fitFailed'), failure)
}
