import { isAbsolute } from 'node:path'
import { type openRequestChannels, openRequestPushes } from '../../domain/channels/open-request-channels'
import { InTurn } from '../../domain/in-turn'
import type { ExternalOpenRequest } from '../../domain/open-requests/external-open-request'
import { t } from '../../locales/i18n'
import { type Caller, push } from '../../shell/channel'
import { choose, question } from '../../shell/front'
import { windows } from '../../shell/windows'
import type { RequestHandlers } from '../hub/answer-requests'
import { raiseInPause } from '../windows/open-main-window'
import { externalFileRequest, externalWebRequest } from './external-request'

/** What is still to be opened, the oldest first. The page of the first main window takes one after the other. */
export class OpenRequests {
  readonly #openWindow: () => Promise<void>
  readonly #requests: ExternalOpenRequest[] = []
  /** Paths are looked up one after the other, so that their requests keep the order in which they came. */
  readonly #lookUps = new InTurn()
  readonly #reveals = new InTurn()

  constructor(openWindow: () => Promise<void>) {
    this.#openWindow = openWindow
  }

  /** Takes the paths and web addresses among the words of a start. */
  openWords(words: readonly string[]): void {
    for (const word of words.filter(word => !word.startsWith('-'))) {
      if (isAbsolute(word)) void this.#lookUps.run(() => this.#openPaths([word]))
      else this.#openAddress(word)
    }
  }

  /** Lets the user choose files and folders. */
  async askForPaths(): Promise<void> {
    const paths = await choose({
      over: windows('main').find(({ state }) => state.focused),
      title: t('main.menu.openAsWorkspace').replace(/…$/, ''),
      button: t('common.actions.open'),
      take: 'any',
      several: true,
    })
    await this.#openPaths(paths)
  }

  readonly handlers: RequestHandlers<typeof openRequestChannels> = {
    nextExternalOpenRequest: from => (isFirstWindow(from) ? (this.#requests[0] ?? null) : null),
    completeExternalOpenRequest: (from, id) => {
      if (!isFirstWindow(from)) throw new Error('External request is unavailable.')
      if (this.#requests[0]?.id === id) this.#requests.shift()
      if (this.#requests.length > 0) announce(from.windowId)
    },
  }

  /** The first path that cannot be opened is told, and those after it are dropped. */
  async #openPaths(paths: readonly string[]): Promise<void> {
    try {
      for (const path of paths) this.#enqueue(await externalFileRequest(path))
    } catch {
      void question({
        over: windows('main')[0],
        tone: 'error',
        message: t('main.dialogs.openWorkspaceFailed.title'),
        detail: t('main.dialogs.openWorkspaceFailed.detail'),
        buttons: [t('common.actions.ok')],
        enter: 0,
        escape: 0,
      })
    }
  }

  #openAddress(address: string): void {
    try {
      this.#enqueue(externalWebRequest(address))
    } catch {
      // Addresses of another kind are for other programs. Nobody waits to hear that.
    }
  }

  #enqueue(request: ExternalOpenRequest): void {
    this.#requests.push(request)
    void this.#reveals.run(() => this.#reveal())
  }

  async #reveal(): Promise<void> {
    if (windows('main').length === 0) await this.#openWindow()
    const [first] = windows('main')
    if (!first) return
    void raiseInPause(first)
    announce(first.windowId)
  }
}

function isFirstWindow({ windowId }: Caller): boolean {
  return windows('main')[0]?.windowId === windowId
}

function announce(windowId: number): void {
  push(windowId, openRequestPushes.onExternalOpenAvailable)
}
