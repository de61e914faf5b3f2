import type { PasskeyCall, PasskeyProviderResult } from '../../domain/passkeys/passkey-messages'
import type { Box } from '../../shell/box'
import type { BrowserPage } from '../../shell/browser-page'
import { type PasskeyProviderRequest, validatePasskeyRequest } from './browser-passkey-policy'
import { PasskeyError } from './passkey-error'
import { isUsable, type PasskeyProvider } from './passkey-provider'
import { readProviderAnswer } from './read-provider-answer'

const LONGEST_ID = 100

/** The system asks its user one thing at a time. */
let isActive = false

/**
 * Lets the system make or use a passkey for a site. Nothing waits before the system is asked, so that what has been
 * found out about the page still holds.
 */
export async function requestPasskey(
  page: BrowserPage,
  isShown: boolean,
  { id, request: pageRequest, document }: PasskeyCall,
  provider: PasskeyProvider | undefined,
  cancelled: AbortSignal,
): Promise<PasskeyProviderResult> {
  if (cancelled.aborted) throw cancellation()
  if (typeof id !== 'string' || id.length > LONGEST_ID) {
    throw new PasskeyError('TypeError', 'Invalid request identifier.')
  }
  const request = validatePasskeyRequest(pageRequest, document.url)
  if (!provider || !isUsable(provider.status())) {
    const message = 'This build requires Apple browser passkey approval and a provisioning profile.'
    throw new PasskeyError('NotSupportedError', message)
  }
  const { isSecure, isVisible, hasFocus, allows, origin } = document
  // While an agent acts on a page, its document believes that it is shown and has the keyboard.
  const isWithUser = isVisible && hasFocus && isShown && page.state.focused
  if (!isSecure || !isWithUser || !allows[request.kind] || origin !== request.origin) {
    const message = 'The document security policy does not allow this passkey request.'
    throw new PasskeyError('NotAllowedError', message)
  }
  if (isActive) throw new PasskeyError('NotAllowedError', 'Another passkey request is active.')
  const { open, box } = page.window.state
  if (!open) throw new PasskeyError('NotAllowedError', 'Browser window is unavailable.')
  isActive = true
  try {
    return readProviderAnswer(request, await askProvider(provider, request, box, cancelled))
  } finally {
    isActive = false
  }
}

/** A provider that is told to end may take its time, or not answer at all. */
async function askProvider(
  provider: PasskeyProvider,
  request: PasskeyProviderRequest,
  window: Box,
  cancelled: AbortSignal,
): Promise<string> {
  let cancel = () => {}
  const ended = new Promise<never>((_resolve, reject) => {
    cancel = () => {
      provider.cancel()
      reject(cancellation())
    }
  })
  const timer = setTimeout(cancel, request.timeout)
  cancelled.addEventListener('abort', cancel)
  try {
    return await Promise.race([provider.request(JSON.stringify(request), window), ended])
  } finally {
    clearTimeout(timer)
    cancelled.removeEventListener('abort', cancel)
  }
}

function cancellation(): PasskeyError {
  const message = 'Passkey request canceled because its page changed or the request ended.'
  return new PasskeyError('AbortError', message)
}
