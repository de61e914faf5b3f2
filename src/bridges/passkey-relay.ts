/**
 * Runs beside the page script where the system has passkeys. It lets the site ask the core for them, and adds what the
 * site cannot make up: who is asking.
 */
import { parseJson } from '../domain/parse-json'
import {
  type AskingDocument,
  PASSKEY_CANCEL,
  PASSKEY_DOCUMENT,
  PASSKEY_REPLY,
  PASSKEY_REQUEST,
  type PasskeyCall,
} from '../domain/passkeys/passkey-messages'
import { isPlainRecord } from '../domain/plain-record'
import type { SiteShell } from '../shell/page/site-script'

declare const siteShell: SiteShell

if (top === self) {
  // Also one that has no passkeys itself ends what the site before it has asked for.
  const tellDocument = () => siteShell.tell(PASSKEY_DOCUMENT)
  tellDocument()
  // One that comes back from the history goes on where it was.
  addEventListener('pageshow', ({ persisted }) => persisted && tellDocument())
}

if (top === self && isSecureContext) {
  hearSite(PASSKEY_REQUEST, ({ id, request }) => {
    const call: PasskeyCall = { id, request, document: askingDocument() }
    siteShell.tell(PASSKEY_REQUEST, call)
  })
  hearSite(PASSKEY_CANCEL, ({ id }) => siteShell.tell(PASSKEY_CANCEL, id))
  siteShell.on(PASSKEY_REQUEST, reply =>
    dispatchEvent(new CustomEvent(PASSKEY_REPLY, { detail: JSON.stringify(reply) })),
  )
}

function hearSite(name: string, hear: (message: Record<string, unknown>) => void): void {
  addEventListener(name, event => {
    const message = parseJson(String((event as CustomEvent).detail))
    if (isPlainRecord(message)) hear(message)
  })
}

function askingDocument(): AskingDocument {
  return {
    url: location.href,
    origin: self.origin,
    isSecure: isSecureContext,
    isVisible: document.visibilityState === 'visible',
    hasFocus: document.hasFocus(),
    allows: { create: allows('publickey-credentials-create'), get: allows('publickey-credentials-get') },
  }
}

function allows(feature: string): boolean {
  const { featurePolicy } = document as { featurePolicy?: { allowsFeature(name: string): boolean } }
  return featurePolicy?.allowsFeature(feature) ?? true
}
