/*
 * Builds the credential object that a site receives from the plain result of a passkey request.
 * Registration and sign-in each supply a response object and a function for its JSON form, and
 * both are wrapped in the same outer credential. Buffers are decoded from base64, while the JSON
 * form uses base64url.
 */
import type { PasskeyProviderResult } from '../../domain/passkeys/passkey-messages'
import { decodeBytes, toBase64Url } from './base64'

const TRANSPORTS = ['internal', 'hybrid']

/** The result in the form in which Chromium would give it. */
export function createCredential(result: PasskeyProviderResult): Credential {
  // For example, 'a+b/cQ==' becomes 'a-b_cQ'. The raw id is decoded from the untouched base64,
  // since atob does not accept the URL alphabet.
  const id = toBase64Url(result.id)
  const authenticatorAttachment = result.attachment ?? 'platform'
  const { response, json } = result.kind === 'create' ? attestation(result) : assertion(result)
  const extensionResults = () => (result.credProps ? { credProps: { ...result.credProps } } : {})
  return instance(PublicKeyCredential, {
    id,
    rawId: decodeBytes(result.id),
    type: 'public-key',
    authenticatorAttachment,
    response,
    getClientExtensionResults: extensionResults,
    toJSON: () => ({
      id,
      rawId: id,
      type: 'public-key',
      authenticatorAttachment,
      response: json(),
      clientExtensionResults: extensionResults(),
    }),
  })
}

function attestation(result: PasskeyProviderResult) {
  const { clientDataJSON, attestationObject, authenticatorData, publicKey, publicKeyAlgorithm } = result
  const response = instance(AuthenticatorAttestationResponse, {
    clientDataJSON: decodeBytes(clientDataJSON),
    attestationObject: decodeBytes(attestationObject!),
    // A new array for each call, so a site that changes what it got does not change later answers.
    getTransports: () => [...TRANSPORTS],
    getAuthenticatorData: () => decodeBytes(authenticatorData),
    getPublicKey: () => decodeBytes(publicKey!),
    getPublicKeyAlgorithm: () => publicKeyAlgorithm,
  })
  const json = () => ({
    ...inBase64Url({ clientDataJSON, attestationObject, authenticatorData, publicKey }),
    transports: [...TRANSPORTS],
    publicKeyAlgorithm,
  })
  return { response, json }
}

function assertion({ clientDataJSON, authenticatorData, signature, userHandle }: PasskeyProviderResult) {
  const response = instance(AuthenticatorAssertionResponse, {
    clientDataJSON: decodeBytes(clientDataJSON),
    authenticatorData: decodeBytes(authenticatorData),
    signature: signature ? decodeBytes(signature) : null,
    userHandle: userHandle ? decodeBytes(userHandle) : null,
  })
  return { response, json: () => inBase64Url({ clientDataJSON, authenticatorData, signature, userHandle }) }
}

/**
 * A member that the result lacks becomes null instead of vanishing from the JSON, as with a
 * sign-in without a user handle.
 */
function inBase64Url(members: Record<string, string | undefined>): Record<string, string | null> {
  return Object.fromEntries(
    Object.entries(members).map(([name, base64]) => [name, base64 ? toBase64Url(base64) : null]),
  )
}

/** Passes for one of Chromium's own, whose members cannot be read from an object that Chromium has not made. */
function instance<Type extends object>(
  Interface: { prototype: Type },
  members: Record<string, unknown>,
): Type {
  // Own properties hide the prototype's getters, which would throw on an object made this way,
  // while instanceof still holds. Without a writable flag they are read-only.
  const properties = Object.entries(members).map(([name, value]) => [name, { value, enumerable: true }])
  return Object.create(Interface.prototype, Object.fromEntries(properties))
}
