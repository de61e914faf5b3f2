import type { Protocol } from 'devtools-protocol'
import { pageAround, type Target } from '../chromium/browser'
import type { Session } from '../chromium/protocol'
import type { FileChooser } from '../page-tools'
import { createEvent, type On } from '../subscription'
import { hostOfFrame } from './host-of-frame'

/** A busy site would be asked for a folder when its user has turned elsewhere. */
const LATEST_FOLDER_MS = 300

interface FilesOfUser {
  /** Whether the site may ask now. */
  mayAsk(process: Target): Promise<boolean>
  /** Whether it may still ask when it has been allowed to. */
  mayStillAsk(): Promise<boolean>
  /** Answers with paths; none when it is cancelled. */
  choose(host: string, several: boolean): Promise<string[]>
}

/**
 * Chromium's own dialog takes the keyboard from the whole window, and on many desktops Return and a double press cancel
 * it. So whatever asks for files comes here instead: to an agent that waits for it, or else to the user.
 */
export class FileChoosers {
  readonly #user: FilesOfUser
  readonly #pageEnded: On<unknown>
  readonly #opened = createEvent<FileChooser>()
  #waiting = 0

  constructor(user: FilesOfUser, pageEnded: On<unknown>) {
    this.#user = user
    this.#pageEnded = pageEnded
  }

  /** Whether an agent has files for the page. */
  get isAwaited(): boolean {
    return this.#waiting > 0
  }

  watch(process: Target): void {
    const { session } = process
    intercept(session, true)
    session.on('Page.fileChooserOpened', event => {
      // An agent has them for the page itself. A frame in it may be another site's.
      if (this.isAwaited && event.frameId === pageAround(process).info.targetId)
        this.#opened.emit(chooserOf(session, event))
      // The document may have gone by then.
      else void this.#askUser(process, event).catch(() => {})
    })
  }

  /** Takes the page's next choice out of the user's hands. Null when it asks for none before the signal. */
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

  async #askUser(
    process: Target,
    { frameId, backendNodeId, mode }: Protocol.Page.FileChooserOpenedEvent,
  ): Promise<void> {
    const { session } = process
    // Held from now on, because the site may keep the field nowhere.
    const [{ object }, { node }, host] = await Promise.all([
      session.send('DOM.resolveNode', { backendNodeId }),
      session.send('DOM.describeNode', { backendNodeId }),
      hostOfFrame(session, frameId),
    ])
    if (!(await this.#user.mayAsk(process))) return
    const { objectId } = object
    if (node.attributes?.includes('webkitdirectory')) {
      await this.#askForFolder(session, frameId, backendNodeId)
      return
    }
    const files = await this.#user.choose(host, mode === 'selectMultiple')
    if (files.length > 0) await session.send('DOM.setFileInputFiles', { files, objectId })
    else {
      await session.send('Runtime.callFunctionOn', {
        objectId,
        functionDeclaration: "function () { this.dispatchEvent(new Event('cancel', { bubbles: true })) }",
      })
    }
  }

  /** Only Chromium's own dialog can give a folder to a site in a pane. */
  async #askForFolder(session: Session, frameId: string, backendNodeId?: number): Promise<void> {
    // In the site's own world, this would call what the site has put in its place.
    const world = { frameId, worldName: 'folders' }
    const { executionContextId } = await session.send('Page.createIsolatedWorld', world)
    const { object } = await session.send('DOM.resolveNode', { backendNodeId, executionContextId })
    let isLate = true
    while (isLate && (await this.#user.mayStillAsk())) {
      intercept(session, false)
      const asking = session.send('Runtime.callFunctionOn', {
        objectId: object.objectId,
        functionDeclaration: 'function (end) { return Date.now() > end || this.showPicker() }',
        arguments: [{ value: Date.now() + LATEST_FOLDER_MS }],
        userGesture: true,
      })
      // At once, or the site could open dialogs itself until this arrives.
      intercept(session, true)
      const hasGone = { result: { value: false } }
      isLate = (await asking.catch(() => hasGone)).result.value === true
    }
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
