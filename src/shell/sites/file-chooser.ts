import type { Protocol } from 'devtools-protocol'
import type { Target } from '../chromium/browser'
import type { Session } from '../chromium/protocol'
import type { FileChooser } from '../page-tools'
import { createEvent, type On } from '../subscription'

/**
 * Chromium's own dialog takes the keyboard from the whole window. So whatever asks for files comes here first: to an
 * agent that waits for it, or else to the user who has pressed for it.
 */
export class FileChoosers {
  readonly #mayAskUser: () => Promise<boolean>
  readonly #pageEnded: On<unknown>
  readonly #opened = createEvent<FileChooser>()
  #waiting = 0

  constructor(mayAskUser: () => Promise<boolean>, pageEnded: On<unknown>) {
    this.#mayAskUser = mayAskUser
    this.#pageEnded = pageEnded
  }

  watch({ session }: Target): void {
    intercept(session, true)
    session.on('Page.fileChooserOpened', event => {
      if (this.#waiting > 0) this.#opened.emit(chooserOf(session, event))
      // The document may have gone by then.
      else void this.#askUser(session, event).catch(() => {})
    })
  }

  /** Takes the next choice out of the user's hands. Null when the site asks for none before the signal. */
  async next(signal: AbortSignal): Promise<FileChooser | null> {
    this.#waiting += 1
    const offs: (() => void)[] = []
    try {
      return await new Promise(resolve => {
        const giveUp = () => resolve(null)
        signal.addEventListener('abort', giveUp)
        offs.push(this.#opened.on(resolve), this.#pageEnded(giveUp), () =>
          signal.removeEventListener('abort', giveUp),
        )
      })
    } finally {
      this.#waiting -= 1
      for (const off of offs) off()
    }
  }

  async #askUser(session: Session, { backendNodeId }: Protocol.Page.FileChooserOpenedEvent): Promise<void> {
    // Found at once, because the site may keep the field nowhere.
    const [{ object }, isGranted] = await Promise.all([
      session.send('DOM.resolveNode', { backendNodeId }),
      this.#mayAskUser(),
    ])
    if (!isGranted) return
    intercept(session, false)
    await session.send('Runtime.callFunctionOn', {
      objectId: object.objectId,
      functionDeclaration: 'function () { this.showPicker() }',
      userGesture: true,
    })
    intercept(session, true)
  }
}

function intercept(session: Session, enabled: boolean): void {
  session.send('Page.setInterceptFileChooserDialog', { enabled })
}

function chooserOf(
  session: Session,
  { mode, backendNodeId }: Protocol.Page.FileChooserOpenedEvent,
): FileChooser {
  // By the time of the answer, the number may be that of another site's field.
  const field = session.send('DOM.resolveNode', { backendNodeId })
  return {
    several: mode === 'selectMultiple',
    async give(files) {
      const { objectId } = (await field).object
      await session.send('DOM.setFileInputFiles', { files, objectId })
    },
  }
}
