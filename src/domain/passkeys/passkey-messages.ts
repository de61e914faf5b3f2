/**
 * Names of what a site, the script in its page and the core tell each other of passkeys. The site and the script speak
 * in events of the page, in JSON, since they share nothing else.
 */

/** From the site to the core, which answers by the same name. */
export const PASSKEY_REQUEST = 'browser-passkeys:request'
export const PASSKEY_CANCEL = 'browser-passkeys:cancel'
/** The event that carries the answer to the site. */
export const PASSKEY_REPLY = 'browser-passkeys:reply'
/** A page shows another document. */
export const PASSKEY_DOCUMENT = 'browser-passkeys:document'

/** What a site wants, with all bytes in base64. Nothing of it can be relied on. */
export interface PasskeyPageRequest {
  kind: 'create' | 'get'
  challenge: string
  rpId?: string
  /** The credentials to exclude from a registration, or to sign in with. */
  credentials?: string[]
  timeout?: number
  mediation?: string
  userVerification?: string
  extensions?: object
  /** The rest is for registrations. */
  name?: string
  displayName?: string
  userId?: string
  algorithms?: number[]
  attestation?: string
}

/** What Chromium says of the document that asks. */
export interface AskingDocument {
  url: string
  /** Another than that of the address when the site shows what others have written in a sandbox. */
  origin: string
  isSecure: boolean
  isVisible: boolean
  hasFocus: boolean
  allows: { create: boolean; get: boolean }
}

export interface PasskeyCall {
  /** The site's own, like the request. */
  id: unknown
  request: unknown
  document: AskingDocument
}

/** All bytes are in base64. */
export interface PasskeyProviderResult {
  kind: 'create' | 'get'
  id: string
  clientDataJSON: string
  authenticatorData: string
  attachment?: string
  /** Of a registration. */
  attestationObject?: string
  publicKey?: string
  publicKeyAlgorithm?: number
  credProps?: { rk: boolean }
  /** Of a sign-in. */
  signature?: string
  userHandle?: string
}

export type PasskeyReply = { result: PasskeyProviderResult } | { error: { name: string; message: string } }
