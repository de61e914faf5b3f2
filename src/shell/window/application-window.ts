import { isDeepStrictEqual } from 'node:util'
import type { Protocol } from 'devtools-protocol'
import { InTurn } from '../../domain/in-turn'
import type { AppWindow, WindowRole, WindowState } from '../app-window'
import type { Box } from '../box'
import { servicesFor } from '../channel'
import type { Target } from '../chromium/browser'
import { launchWindow, type NativeWindow, type PreparePage, type WindowMode } from '../chromium/native-window'
import { inTime } from '../in-time'
import { strokeTaken, tellModifiers } from '../keys'
import type { EditAction } from '../menu-item'
import type { FrameReport, HeldReport } from '../page/frame-report'
import { createEvent } from '../subscription'
import { BoundsWatch } from './bounds-watch'
import { type FocusedSite, WindowFrames } from './window-frames'
import { changeSharedSetup, WindowPage } from './window-page'

/** How long a page may keep a window from closing. */
const ANSWER_LIMIT_MS = 3000
/** A window that sites still keep is hidden after this time. */
const VISIBLE_END_MS = 300

/** Editors may do these themselves. */
const EDITORS_OWN: readonly EditAction[] = ['undo', 'redo', 'selectAll']

const NO_BOX: Box = { x: 0, y: 0, width: 0, height: 0 }

export interface CloseWish {
  window: ApplicationWindow
  by: 'user' | 'core'
}

/** Somebody wants a window closed. Whether it closes is decided elsewhere. */
export const closeWanted = createEvent<CloseWish>()

/** Chromium has closed a window without a question. Whether it is gone for good is decided elsewhere. */
export const closedUnasked = createEvent<ApplicationWindow>()

/** The user has closed a panel by Chromium's own button. */
export const dismissed = createEvent()

export const pageCrashed = createEvent<NativeWindow>()

/** A stroke of the menu bar that nobody else has used. */
export const menuStroke = createEvent<{ window: ApplicationWindow; stroke: string }>()

/** What the user has typed while an agent had the keyboard; in the window's page itself without a site. */
export const keyHeld = createEvent<{ window: AppWindow; site?: object; report: HeldReport }>()

/** The user moves the pointer in the window. */
export const pointerMoved = createEvent<AppWindow>()

/** Oldest first. */
export const openWindows: ApplicationWindow[] = []

/** Every window that the core knows is one of these. */
export function windowOf(window: AppWindow): ApplicationWindow {
  return window as ApplicationWindow
}

export class ApplicationWindow implements AppWindow {
  readonly role: WindowRole
  readonly contents: WindowPage
  /** Whoever takes the keyboard from its user for a moment does so in a turn. */
  readonly keyboardTurns = new InTurn()
  /** How many of the shell's dialogs stand in the window. No stroke acts behind them. */
  dialogCount = 0
  readonly #file: string
  readonly #changed = createEvent()
  readonly #closing = createEvent()
  readonly #closed = createEvent()
  #state: WindowState = {
    open: true,
    focused: false,
    minimised: false,
    maximised: false,
    fullScreen: false,
    unsaved: false,
    box: NO_BOX,
    normalBox: NO_BOX,
  }
  #native: NativeWindow | undefined
  #bounds: BoundsWatch | undefined
  #frames: WindowFrames | undefined
  #modeBehindFullScreen: WindowMode = 'normal'

  constructor(role: WindowRole, file: string) {
    this.role = role
    this.#file = file
    this.contents = new WindowPage(role, servicesFor(this))
    openWindows.push(this)
    countWindows()
  }

  /** The document side of its browser window, once that is open. */
  get target(): Target | undefined {
    return this.#native?.target
  }
  get windowId(): number {
    return this.contents.number
  }
  get state(): Readonly<WindowState> {
    return this.#state
  }
  get changed() {
    return this.#changed.on
  }
  get loaded() {
    return this.contents.documentStarted.on
  }
  get closing() {
    return this.#closing.on
  }
  get closed() {
    return this.#closed.on
  }

  /** Opens the window, or opens it again after Chromium has lost it. */
  async launch(
    box: Partial<Box>,
    open = (prepare: PreparePage) => launchWindow(this.#file, prepare),
  ): Promise<void> {
    this.#stopWatching()
    const native = await open(target => {
      this.#frames = new WindowFrames(
        target,
        report => this.hear(report),
        focused => this.#change({ focused }),
      )
      this.contents.attach(target.session)
    })
    this.#native = native
    native.closeWanted.on(() => closeWanted.emit({ window: this, by: 'user' }))
    native.crashed.on(() => {
      // A panel lives in its opener's process, and comes back with it.
      if (native.panel) return
      // Chromium's notice of the crash takes the keyboard, and gives it to nobody when the page is back.
      if (this.#state.focused) this.#raiseWhenLoaded()
      pageCrashed.emit(native)
    })
    native.target.ended(async () => {
      const wasDismissed = await native.panel?.isOpenerThere()
      if (!this.#state.open) return
      if (wasDismissed) {
        this.#finish()
        dismissed.emit()
      } else closedUnasked.emit(this)
    })
    await native.place(box)
    this.#bounds = new BoundsWatch(native, bounds => this.#change(bounds))
    await this.#bounds.settle()
  }

  #raiseWhenLoaded(): void {
    const stop = this.loaded(() => {
      stop()
      this.raise()
    })
  }

  async relaunch(): Promise<void> {
    // Whoever wants a panel opens it again when a main window has the keyboard.
    if (this.role === 'panel') return this.end()
    const { normalBox, maximised, fullScreen } = this.#state
    await this.launch(normalBox)
    if (fullScreen || maximised) await this.#native?.setMode(fullScreen ? 'fullscreen' : 'maximized')
  }

  raise(): void {
    this.followUser()
    // A maximised window comes back as it was by being raised alone.
    if (!this.#state.maximised) this.#native?.restore()
    this.#native?.raise()
  }

  focusPage(): void {
    this.contents.tell('shell:take-focus')
  }

  place(box: Partial<Box>): void {
    this.#native?.place(box)
  }

  setFullScreen(on: boolean): void {
    if (on && !this.#state.fullScreen)
      this.#modeBehindFullScreen = this.#state.maximised ? 'maximized' : 'normal'
    this.#native?.setMode(on ? 'fullscreen' : this.#modeBehindFullScreen)
  }

  minimize(): void {
    this.#native?.setMode('minimized')
  }

  async toggleMaximized(): Promise<void> {
    const mode = (await this.#native?.bounds())?.mode
    await this.#native?.setMode(mode === 'maximized' ? 'normal' : 'maximized')
  }

  /** Its page has noticed a change. */
  checkBounds(): void {
    this.#bounds?.checkSoon()
  }

  /** Does an editing command in whatever has the user's keyboard. */
  async edit(command: EditAction): Promise<void> {
    await this.keyboardTurns.run(async () => {
      const isDone =
        EDITORS_OWN.includes(command) && (await this.contents.ask('shell:edit', command).catch(() => false))
      if (!isDone) this.#native?.edit(command)
    })
  }

  /** Presses or releases a key in whatever has the keyboard. Settles when that has had it. */
  async pressKey(event: Protocol.Input.DispatchKeyEventRequest): Promise<void> {
    await this.#native?.target.session.send('Input.dispatchKeyEvent', event)
  }

  /** Presses what stands there, as its user does. */
  press(x: number, y: number): void {
    for (const type of ['mousePressed', 'mouseReleased'] as const) {
      const press = { type, x, y, button: 'left', clickCount: 1 } as const
      this.#native?.target.session.send('Input.dispatchMouseEvent', press)
    }
  }

  scale(factor: number): void {
    this.contents.scale(factor)
  }

  close(): void {
    closeWanted.emit({ window: this, by: 'core' })
  }

  /** Closes the window without a question, but lets the sites in it close first. */
  async end(sitesClosed?: Promise<void>): Promise<void> {
    if (!this.#state.open) return
    this.#finish()
    const hasClosed = sitesClosed?.then(() => true)
    if (hasClosed && !(await inTime(hasClosed, VISIBLE_END_MS))) {
      this.#native?.setMode('minimized')
      await hasClosed
    }
    this.#native?.close()
  }

  setUnsaved(unsaved: boolean): void {
    this.#change({ unsaved })
  }

  /** Brings the state up to date before the window may close, and tells whether it holds unsaved work. */
  async checkUnsavedWork(): Promise<boolean> {
    const asked = this.contents.ask('shell:unsaved-work').then(
      unsaved => this.setUnsaved(unsaved === true),
      () => {},
    )
    await inTime(Promise.all([asked, this.#bounds?.settle()]), ANSWER_LIMIT_MS)
    return this.#state.unsaved
  }

  #finish(): void {
    this.#closing.emit()
    this.#stopWatching()
    this.contents.end()
    this.#state = { ...this.#state, open: false, focused: false }
    openWindows.splice(openWindows.indexOf(this), 1)
    countWindows()
    this.#closed.emit()
  }

  #stopWatching(): void {
    this.#bounds?.stop()
    this.#frames?.end()
  }

  /** Tells which site has the keyboard now. */
  followSiteFocus(site: FocusedSite, hasFocus: boolean): string | undefined {
    return this.#frames?.followSite(site, hasFocus)
  }

  leaveToAgent(): void {
    this.#frames?.leaveToAgent()
  }

  followUser(): void {
    this.#frames?.followUser()
  }

  /** Runs code in the shell's world of every document, without those of sites. */
  async runInFrames(expression: string): Promise<unknown[]> {
    return this.#frames?.run(expression) ?? []
  }

  /** What a frame or a site in the window reports. */
  hear(report: FrameReport): void {
    if (report.type === 'held') {
      keyHeld.emit({ window: this, report })
      return
    }
    if (report.type === 'pointer') {
      pointerMoved.emit(this)
      return
    }
    this.followUser()
    if (this.dialogCount > 0 || this.role === 'panel') return
    switch (report.type) {
      case 'taken':
        strokeTaken.emit({ window: this, name: report.name })
        break
      case 'modifier':
        tellModifiers(this, report.press, report.key)
        break
      case 'menu':
        menuStroke.emit({ window: this, stroke: report.stroke })
    }
  }

  #change(changed: Partial<WindowState>): void {
    const next = { ...this.#state, ...changed }
    if (isDeepStrictEqual(next, this.#state)) return
    this.#state = next
    this.#changed.emit()
  }
}

function countWindows(): void {
  changeSharedSetup({ mainWindows: openWindows.filter(({ role }) => role === 'main').length })
}

/** Asks a page for something that only pages can do, and only while they have the keyboard. */
export async function askAnyPage(channel: string, ...args: unknown[]): Promise<unknown> {
  const able = openWindows.filter(({ role }) => role !== 'panel')
  const window = able.find(({ state }) => state.focused) ?? able[0]
  if (!window) throw new Error('No window is open.')
  return window.contents.askWithFocus(channel, ...args)
}
