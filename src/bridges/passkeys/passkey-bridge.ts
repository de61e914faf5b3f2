/*
 * Carries passkey requests over window events whose details are JSON strings, and pairs each reply
 * with its request by id. Cancelling only sends a message; the request's promise still waits for
 * its reply.
 */
import {
  PASSKEY_CANCEL,
  PASSKEY_REPLY,
  PASSKEY_REQUEST,
  type PasskeyPageRequest,
  type PasskeyReply,
} from '../../domain/passkeys/passkey-messages'

/** The site's way to the core. */
export interface PasskeyBridge {
  request(id: string, request: PasskeyPageRequest): Promise<PasskeyReply>
  cancel(id: string): void
}

export function createPasskeyBridge(): PasskeyBridge {
  return Object.freeze({
    request: (id: string, request: PasskeyPageRequest) =>
      new Promise<PasskeyReply>(resolve => {
        const hear = (event: Event) => {
          const answer = JSON.parse((event as CustomEvent<string>).detail)
          if (answer.id !== id) return
          removeEventListener(PASSKEY_REPLY, hear)
          resolve(answer.reply)
        }
        // Listening starts before the request goes out, because dispatchEvent runs listeners at
        // once and a reply could come within that call.
        addEventListener(PASSKEY_REPLY, hear)
        tell(PASSKEY_REQUEST, { id, request })
      }),
    cancel: (id: string) => tell(PASSKEY_CANCEL, { id }),
  })
}

function tell(name: string, message: object): void {
  dispatchEvent(new CustomEvent(name, { detail: JSON.stringify(message) }))
}
