import type { Target } from '../chromium/browser'
import type { Session } from '../chromium/protocol'
import type { FrameReport, FrameSetup } from '../page/frame-report'
import { createEvent } from '../subscription'
import { valuesOf } from './evaluated-values'
import { injectedScript } from './injected-script'
import { readReport, reportWordAssignment } from './report-word'

/** The world that the script has to itself in each document. */
const WORLD = 'shell'

const setup: FrameSetup = { taken: {}, menu: [] }
const setupChanged = createEvent()

export const frameSetupChanged = setupChanged.on

/** Changes what the scripts in all frames look for, from the next press on. */
export function changeFrameSetup(changed: Partial<FrameSetup>): void {
  Object.assign(setup, changed)
  setupChanged.emit()
}

/** The strokes of the menu bar, which sites have as well. */
export function menuBarStrokes(): string[] {
  return setup.menu
}

/** The frame script in the documents of one target. It has to be made while the target still waits. */
export class FrameScript {
  readonly #session: Session
  readonly #report: (report: FrameReport) => void
  /** By the numbers of their contexts, which begin anew in each process; their other names do not. */
  readonly #documents = new Map<number, string>()
  #focused: number | undefined

  constructor(target: Target, report: (report: FrameReport) => void) {
    this.#session = target.session
    this.#report = report
    const stopFollowing = frameSetupChanged(() => this.run(setupAssignment()))
    target.ended(() => {
      stopFollowing()
      if (this.#focused !== undefined) this.#report({ type: 'focus', on: false })
    })
    this.#watchDocuments()
    this.#session.send('Page.addScriptToEvaluateOnNewDocument', {
      worldName: WORLD,
      source: `${setupAssignment()} ${reportWordAssignment}\n${injectedScript('frame-script')}`,
      runImmediately: true,
    })
  }

  get hasFocus(): boolean {
    return this.#focused !== undefined
  }

  /** Runs code in the script's world of every document. */
  run(expression: string): Promise<unknown[]> {
    return valuesOf(
      [...this.#documents.values()].map(uniqueContextId =>
        this.#session.send('Runtime.evaluate', { uniqueContextId, expression, returnByValue: true }),
      ),
    )
  }

  #watchDocuments(): void {
    const session = this.#session
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.name !== WORLD) return
      const { id, uniqueId: uniqueContextId } = context
      this.#documents.set(id, uniqueContextId)
      // The script began with the setup of the time when it was added.
      session.send('Runtime.evaluate', { uniqueContextId, expression: setupAssignment() })
    })
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) =>
      this.#forget(executionContextId),
    )
    session.on('Runtime.executionContextsCleared', () => {
      for (const document of this.#documents.keys()) this.#forget(document)
    })
    session.on('Runtime.bindingCalled', ({ executionContextId, payload }) => {
      const report = readReport<FrameReport>(payload)
      if (!report) return
      if (report.type === 'focus') {
        if (report.on) this.#focused = executionContextId
        else if (this.#focused === executionContextId) this.#focused = undefined
      }
      this.#report(report)
    })
    session.send('Page.enable')
    session.send('Runtime.enable')
    // To note where an error is made, Chromium would read the page's whole program again. React makes some at its start.
    session.send('Runtime.setMaxCallStackSizeToCapture', { size: 0 })
    session.send('Runtime.addBinding', { name: 'reportToShell', executionContextName: WORLD })
  }

  /** A document that goes while it has the keyboard reports nothing any more. */
  #forget(document: number): void {
    this.#documents.delete(document)
    if (this.#focused !== document) return
    this.#focused = undefined
    this.#report({ type: 'focus', on: false })
  }
}

function setupAssignment(): string {
  return `frameSetup = ${JSON.stringify(setup)};`
}
