/*
 * Replaces the page's passkey calls with ones that a bridge answers. Calls without public key
 * options, and registrations that want a cross-platform authenticator, go on to the functions the
 * browser had before. The rest are turned into plain requests with bytes as base64, sent under an
 * id of their own, and the reply becomes a credential or a DOMException.
 */
import type { PasskeyPageRequest } from '../../domain/passkeys/passkey-messages'
import { encodeBytes } from './base64'
import type { PasskeyBridge } from './passkey-bridge'
import { createCredential } from './passkey-credential'

type Options = CredentialCreationOptions & CredentialRequestOptions

/** Puts the system's passkeys in place of Chromium's own calls, to which everything else is left. */
export function installBrowserPasskeyAPI(bridge: PasskeyBridge): void {
  const { credentials } = navigator
  // Taken before the replacements below, or the new functions would end up calling themselves.
  // They are bound because the browser's methods refuse to run without their own container as
  // `this`.
  const engine = { create: credentials.create.bind(credentials), get: credentials.get.bind(credentials) }

  replace(credentials, 'create', async (options?: Options) => {
    const wanted = options?.publicKey
    if (!wanted || wanted.authenticatorSelection?.authenticatorAttachment === 'cross-platform') {
      return engine.create(options)
    }
    return ask(options, () => registration(options, wanted))
  })
  replace(credentials, 'get', async (options?: Options) => {
    const wanted = options?.publicKey as PublicKeyCredentialRequestOptions | undefined
    return wanted ? ask(options!, () => signIn(options!, wanted)) : engine.get(options)
  })
  replace(PublicKeyCredential, 'isUserVerifyingPlatformAuthenticatorAvailable', async () => true)
  replace(PublicKeyCredential, 'isConditionalMediationAvailable', async () => false)

  async function ask({ signal }: Options, build: () => PasskeyPageRequest): Promise<Credential> {
    throwIfAborted(signal)
    // Built before anything is sent or listened to, so input that cannot be encoded rejects the
    // call and leaves nothing to cancel or remove.
    const request = build()
    const id = crypto.randomUUID()
    const cancel = () => bridge.cancel(id)
    signal?.addEventListener('abort', cancel)
    try {
      const reply = await bridge.request(id, request)
      // An abort during the wait only sends a cancel. The promise settles when the reply arrives,
      // and this check then puts AbortError before whatever the reply holds.
      throwIfAborted(signal)
      if ('error' in reply) throw new DOMException(reply.error.message, reply.error.name)
      return createCredential(reply.result)
    } finally {
      signal?.removeEventListener('abort', cancel)
    }
  }
}

function replace(owner: object, name: string, value: unknown): void {
  Object.defineProperty(owner, name, { value, configurable: true, enumerable: true, writable: true })
}

function throwIfAborted(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new DOMException('Passkey request canceled.', 'AbortError')
}

function registration(
  { mediation }: Options,
  wanted: PublicKeyCredentialCreationOptions,
): PasskeyPageRequest {
  const { rp, user, pubKeyCredParams, authenticatorSelection, attestation } = wanted
  // The bridge sends this as JSON, which has no form for buffers, hence the base64. Of the key
  // parameters only the numbers remain, in the site's order: entries of type public-key with alg
  // -7 and -257 give [-7, -257].
  return {
    kind: 'create',
    credentials: credentialIds(wanted.excludeCredentials),
    challenge: encodeBytes(wanted.challenge),
    rpId: rp.id,
    timeout: wanted.timeout,
    mediation,
    userVerification: authenticatorSelection?.userVerification,
    extensions: wanted.extensions,
    name: user.name,
    displayName: user.displayName,
    userId: encodeBytes(user.id),
    algorithms: pubKeyCredParams.filter(({ type }) => type === 'public-key').map(({ alg }) => alg),
    attestation,
  }
}

function signIn({ mediation }: Options, wanted: PublicKeyCredentialRequestOptions): PasskeyPageRequest {
  const { rpId, timeout, userVerification, extensions } = wanted
  return {
    kind: 'get',
    credentials: credentialIds(wanted.allowCredentials),
    challenge: encodeBytes(wanted.challenge),
    rpId,
    timeout,
    mediation,
    userVerification,
    extensions,
  }
}

function credentialIds(descriptors: PublicKeyCredentialDescriptor[] | undefined): string[] | undefined {
  // A single descriptor of another type fails the whole request. No list stays undefined, and an
  // empty list stays empty.
  if (descriptors?.some(({ type }) => type !== 'public-key'))
    throw new TypeError('Unsupported credential type.')
  return descriptors?.map(({ id }) => encodeBytes(id))
}
