import type { Target } from '../chromium/browser'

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
  readonly #mayPrint: (around: Target) => Promise<boolean>
  readonly #viewers = new WeakSet<Target>()
  /** Each lets one document go on, with what has brought it. */
  readonly #stopped = new Map<() => void, Target>()

  constructor(mayPrint: (around: Target) => Promise<boolean>) {
    this.#mayPrint = mayPrint
  }

  /** Has to be told of a frame while that still waits. */
  watch(target: Target): void {
    const { session, parent } = target
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.url.startsWith(VIEWER)) this.#viewers.add(target)
    })
    if (parent && this.#viewers.has(parent)) this.#hold(target, parent)
  }

  /** A viewer prints for the document that it stands in. */
  shownIn(process: Target): Target {
    return (this.#viewers.has(process) && process.parent) || process
  }

  /** The user has done something in the site. */
  async askAgain(): Promise<void> {
    const [goOn, around] = [...this.#stopped].at(-1) ?? []
    if (around && (await this.#mayPrint(around))) goOn?.()
  }

  #hold({ session, ended }: Target, viewer: Target): void {
    const runInViewer = (expression: string) => viewer.session.send('Runtime.evaluate', { expression })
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
      this.#stopped.set(goOn, this.shownIn(viewer))
      ended(() => this.#stopped.delete(goOn))
      passPresses(true)
      void this.askAgain()
    })
  }
}
