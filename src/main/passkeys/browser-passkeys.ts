import {
  PASSKEY_CANCEL,
  PASSKEY_DOCUMENT,
  PASSKEY_REQUEST,
  type PasskeyCall,
  type PasskeyReply,
} from '../../domain/passkeys/passkey-messages'
import type { PasskeyStatus } from '../../domain/passkeys/passkey-status'
import type { BrowserPage, PageEvent } from '../../shell/browser-page'
import { PasskeyError } from './passkey-error'
import { isUsable, nativePasskeyProvider, type PasskeyProvider } from './passkey-provider'

type FindProvider = () => PasskeyProvider | undefined

let findProvider: FindProvider | undefined

/** Comes before the first browser page. Only the first call counts. */
export function registerBrowserPasskeys(find: FindProvider = nativePasskeyProvider): void {
  findProvider ??= find
}

export function browserPasskeyStatus(): PasskeyStatus {
  return findProvider?.()?.status() ?? 'unsupported'
}

/** Otherwise sites keep Chromium's own calls, which know security keys. */
export function hasUsablePasskeys(): boolean {
  try {
    return isUsable(browserPasskeyStatus())
  } catch {
    return false
  }
}

/** What a browser page does about passkeys. */
export interface PagePasskeys {
  hear(message: Extract<PageEvent, { type: 'script' }>): void
  /** Nobody waits for an answer any more. */
  cancel(): void
}

export function configureBrowserPasskeys(page: BrowserPage, isShown: () => boolean): PagePasskeys {
  const running = new Set<{ id: unknown; controller: AbortController }>()
  const cancel = (concerns: (id: unknown) => boolean = () => true) => {
    for (const { id, controller } of running) if (concerns(id)) controller.abort()
  }
  const answer = async (call: PasskeyCall, top: boolean): Promise<PasskeyReply> => {
    const request = { id: call.id, controller: new AbortController() }
    running.add(request)
    try {
      if (!top) {
        const message = 'Passkeys are available only in a top-level Quillfen browser page.'
        throw new PasskeyError('NotAllowedError', message)
      }
      // Few ever need it, and it knows all domains of the world.
      const { requestPasskey } = await import('./request-passkey')
      const { signal } = request.controller
      return { result: await requestPasskey(page, isShown(), call, findProvider?.(), signal) }
    } catch (error) {
      return { error: exceptionFor(error) }
    } finally {
      running.delete(request)
    }
  }
  return {
    hear({ name, value, top, reply }) {
      if (name === PASSKEY_REQUEST) {
        const call = value as PasskeyCall
        void answer(call, top).then(answered => reply({ id: call.id, reply: answered }))
      } else if (name === PASSKEY_CANCEL && top) cancel(id => id === value)
      else if (name === PASSKEY_DOCUMENT && top) cancel()
    },
    cancel,
  }
}

/** Sites learn nothing of what goes wrong on this side. */
function exceptionFor(error: unknown): { name: string; message: string } {
  const { name, message } =
    error instanceof PasskeyError
      ? error
      : new PasskeyError('NotAllowedError', 'The system could not complete this passkey request.')
  return { name, message }
}
