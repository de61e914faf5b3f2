import type { Target } from '../chromium/browser'
import type { Session } from '../chromium/protocol'

/** Chromium's viewer of PDF documents has each of them in a frame of its own. */
const VIEWER = 'chrome-extension:'

/**
 * Nothing stops a document when another one stands still in its process, or when its page goes. It then prints only
 * after Chromium has had the time to forget it.
 */
const STOP_BEFORE_PRINT = `addEventListener('beforeprint', () => {
  let isAllowed = false
  debugger
  if (!isAllowed) globalThis.removeDocument?.('')
  for (const end = Date.now() + 2000; !isAllowed && Date.now() < end;);
})`

/**
 * A PDF document can print itself, past every call that could be held up. But it hears of that first, and stands still
 * there, as under developer tools, until it may.
 */
export class PdfPrints {
  readonly #mayPrint: () => Promise<boolean>
  readonly #viewers = new WeakSet<Target>()
  /** Each lets one document go on. */
  readonly #stopped = new Set<() => void>()

  constructor(mayPrint: () => Promise<boolean>) {
    this.#mayPrint = mayPrint
  }

  /** Has to be told of a frame while that still waits. */
  watch(target: Target): void {
    const { session, parent } = target
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.url.startsWith(VIEWER)) this.#viewers.add(target)
    })
    if (parent && this.#viewers.has(parent)) this.#hold(target, parent.session)
  }

  /** The user has done something in the site. */
  async askAgain(): Promise<void> {
    const goOn = [...this.#stopped].at(-1)
    if (goOn && (await this.#mayPrint())) goOn()
  }

  #hold({ session, ended }: Target, viewer: Session): void {
    const runInViewer = (expression: string) => viewer.send('Runtime.evaluate', { expression })
    session.send('Debugger.enable')
    session.send('Runtime.addBinding', { name: 'removeDocument' })
    // The document is there before it can be told.
    session.send('Page.addScriptToEvaluateOnNewDocument', { source: STOP_BEFORE_PRINT, runImmediately: true })
    session.on('Runtime.bindingCalled', ({ name }) => {
      if (name === 'removeDocument')
        runInViewer(`document.querySelector('pdf-viewer').shadowRoot.querySelector('#plugin').remove()`)
    })
    session.on('Debugger.paused', ({ callFrames: [stopped] }) => {
      const { callFrameId } = stopped!
      // Meanwhile it hears no presses, so the viewer around it gets them.
      const passPresses = (isOn: boolean) =>
        runInViewer(`document.documentElement.style.pointerEvents = '${isOn ? 'none' : ''}'`)
      const goOn = () => {
        if (!this.#stopped.delete(goOn)) return
        passPresses(false)
        session
          .send('Debugger.evaluateOnCallFrame', { callFrameId, expression: 'isAllowed = true' })
          .then(() => session.send('Debugger.resume'))
          // It has gone.
          .catch(() => {})
      }
      this.#stopped.add(goOn)
      ended(() => this.#stopped.delete(goOn))
      passPresses(true)
      void this.askAgain()
    })
  }
}
