import type { Protocol } from 'devtools-protocol'
import type { Box } from '../box'
import { createEvent } from '../subscription'
import { browserDied, browserSession, type Target, targetAttached } from './browser'
import { Panel } from './panel'
import type { Session } from './protocol'
import { APP_ORIGIN, MANIFEST_ID } from './web-app'

export type WindowMode = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

/** One window of Chromium with one of our pages in it. */
export class NativeWindow {
  readonly target: Target
  /** The user wants to close the window. It stays open until `close`. */
  readonly closeWanted = createEvent()
  /** The process of the page has died. The window stays, without a document. */
  readonly crashed = createEvent()
  readonly panel: Panel | undefined
  readonly #browser: Session
  readonly #windowId: Promise<number>

  constructor(browser: Session, target: Target, panel?: Panel) {
    this.target = target
    this.panel = panel
    this.#browser = browser
    const { targetId } = target.info
    this.#windowId = browser.send('Browser.getWindowForTarget', { targetId }).then(({ windowId }) => windowId)
    this.#windowId.catch(() => {})
    this.#watchCloseButton(target.session)
    target.session.on('Inspector.targetCrashed', () => this.crashed.emit())
    target.session.send('Inspector.enable')
  }

  /** Undefined when the window has gone. */
  async bounds(): Promise<{ box: Box; mode: WindowMode } | undefined> {
    try {
      const windowId = await this.#windowId
      const { bounds } = await this.#browser.send('Browser.getWindowBounds', { windowId })
      const { left = 0, top = 0, width = 0, height = 0, windowState = 'normal' } = bounds
      return { box: { x: left, y: top, width, height }, mode: windowState }
    } catch {
      return undefined
    }
  }

  async place(box: Partial<Box>): Promise<void> {
    await this.setMode('normal')
    await this.#setBounds({ left: box.x, top: box.y, width: box.width, height: box.height })
  }

  async setMode(mode: WindowMode): Promise<void> {
    const now = (await this.bounds())?.mode
    if (!now || now === mode) return
    // Chromium refuses to go from one special state straight into another, except for this way, which keeps the first.
    const isDirect = now === 'normal' || (now === 'maximized' && mode === 'minimized')
    if (!isDirect) await this.#setBounds({ windowState: 'normal' })
    if (mode !== 'normal') await this.#setBounds({ windowState: mode })
  }

  /** Brings the window back if it is minimised by now, which the last check of its bounds may not have seen. */
  async restore(): Promise<void> {
    if ((await this.bounds())?.mode === 'minimized') await this.#setBounds({ windowState: 'normal' })
  }

  raise(): void {
    this.target.session.send('Page.bringToFront')
  }

  reload(): void {
    this.target.session.send('Page.reload')
  }

  edit(command: string): void {
    // A key without a name: pages see nothing to act on.
    this.target.session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] })
  }

  /** Asks nobody. */
  close(): void {
    this.#browser.send('Target.closeTarget', { targetId: this.target.info.targetId })
  }

  async #setBounds(bounds: Protocol.Browser.Bounds): Promise<void> {
    try {
      const windowId = await this.#windowId
      await this.#browser.send('Browser.setWindowBounds', { windowId, bounds })
    } catch {
      // The window has just gone.
    }
  }

  /** The page's first script refuses to be left, and Chromium then asks here instead of closing the window. */
  #watchCloseButton(session: Session): void {
    session.on('Page.loadEventFired', () => {
      // Without an action of the user in the document Chromium would not ask.
      session.send('Runtime.evaluate', { expression: '0', userGesture: true })
    })
    session.on('Page.javascriptDialogOpening', ({ type }) => {
      session.send('Page.handleJavaScriptDialog', { accept: false })
      if (type === 'beforeunload') this.closeWanted.emit()
    })
  }
}

/** Readies a page for its first document, while the page still waits. */
export type PreparePage = (target: Target) => void

interface Launch {
  prepare: PreparePage
  /** Pages that others have opened come with the opener's id. */
  openerId?: string
  taken(target: Target): void
}

let lastLaunch: Promise<unknown> = Promise.resolve()
let runningLaunch: Launch | undefined

/** Opens a page in a new window. */
export function launchWindow(file: string, prepare: PreparePage): Promise<NativeWindow> {
  return launch({ prepare }, async (browser, launched) => {
    const url = `${APP_ORIGIN}/${file}`
    await browser.send('PWA.launch', { manifestId: MANIFEST_ID, url })
    const target = await launched
    loadToTheEnd(target, url)
    return new NativeWindow(browser, target)
  })
}

/** Escape stops a load of Chromium, and a window that is coming up would stay empty. */
function loadToTheEnd({ session, info }: Target, url: string): void {
  const stopWatching = session.on('Page.frameStoppedLoading', ({ frameId }) => {
    if (frameId === info.targetId) session.send('Page.navigate', { url })
  })
  session.on('Page.loadEventFired', stopWatching)
}

/**
 * Opens a page in a small window that stays above those of all programs. Only a page with the keyboard can do that. The
 * new window takes the keyboard, and gives it back.
 */
export function launchPanel(opener: Target, file: string, prepare: PreparePage): Promise<NativeWindow> {
  return launch({ prepare, openerId: opener.info.targetId }, async (browser, launched) => {
    const panel = await Panel.open(opener.session)
    opener.session.send('Page.bringToFront')
    const target = await launched
    // What has prepared the page is in force when this is answered.
    await target.session.send('Runtime.evaluate', { expression: '0' })
    await panel.show(`${APP_ORIGIN}/${file}`)
    return new NativeWindow(browser, target, panel)
  })
}

/** Chromium does not say which page a launch has opened, so there is one launch at a time. */
function launch(
  expected: Omit<Launch, 'taken'>,
  open: (browser: Session, launched: Promise<Target>) => Promise<NativeWindow>,
): Promise<NativeWindow> {
  const launching = lastLaunch.then(async () => {
    const browser = await browserSession()
    let stopWatching = () => {}
    const launched = new Promise<Target>((taken, fail) => {
      runningLaunch = { ...expected, taken }
      stopWatching = browserDied.on(() => fail(new Error('Chromium has ended before the window was there.')))
    })
    // The launch may have failed by then.
    launched.catch(() => {})
    return open(browser, launched).finally(() => {
      stopWatching()
      runningLaunch = undefined
    })
  })
  lastLaunch = launching.catch(() => {})
  return launching
}

/** Gives pages to the launches that wait for them, and closes and tells those that nobody here has asked for. */
export function watchWindows(tellUnasked: (url: string) => void): void {
  targetAttached.on(target => {
    const { type, url, openerId } = target.info
    if (target.parent || (type !== 'page' && type !== 'app') || url.startsWith('devtools:')) return
    const launch = runningLaunch
    if (!launch || launch.openerId !== openerId) {
      target.session.send('Page.close')
      tellUnasked(url)
      return
    }
    runningLaunch = undefined
    launch.prepare(target)
    launch.taken(target)
  })
}
