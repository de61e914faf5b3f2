/*
 * Turns the JSON text of a passkey provider into the result for the site, once it has been matched
 * with the request. An error from the provider ends the work first; then the client data is
 * compared with the request. For a registration the authenticator data and the public key are next
 * taken out of the CBOR attestation, so that the last check, of site and user flags, runs on the
 * same bytes that are returned.
 */
import { createHash, createPublicKey, type JsonWebKey } from 'node:crypto'
import { decodeFirst } from 'cborg'
import type { PasskeyProviderResult } from '../../domain/passkeys/passkey-messages'
import type { PasskeyProviderRequest } from './browser-passkey-policy'
import { PasskeyError } from './passkey-error'

/** Bits of the byte that says what has been done for the answer. */
const FLAGS = { userPresent: 0x01, userVerified: 0x04, hasCredential: 0x40 }
/**
 * The data begins with the SHA-256 hash of the site's rpId, 32 bytes long, so the flags come right
 * after it.
 */
const FLAGS_AT = 32
/**
 * 32 bytes of hash, 1 of flags and 4 of signature counter.
 */
const SHORTEST_DATA = 37
/**
 * A new credential adds 16 bytes that identify the authenticator model: 37 + 16 = 53. The length
 * itself takes two bytes, so the id starts at 55.
 */
const CREDENTIAL_ID_LENGTH_AT = 53
const CREDENTIAL_ID_AT = 55

/** The numbers by which COSE names the members of a key on an elliptic curve, and what ES256 has there. */
const COSE = { type: 1, algorithm: 3, curve: -1, x: -2, y: -3 }
const ES256 = { type: 2, algorithm: -7, curve: 1 }

/** Gives what the site may have of the provider's answer, or throws when that is not for this request. */
export function readProviderAnswer(request: PasskeyProviderRequest, text: string): PasskeyProviderResult {
  const answer = JSON.parse(text) as PasskeyProviderResult & { error?: unknown; message?: unknown }
  if (answer.error !== undefined) throw new PasskeyError(String(answer.error), String(answer.message))
  checkClientData(request, answer)
  // The fields read from the attestation come last in the spread and so replace what the provider
  // gave under the same names.
  const result = request.kind === 'create' ? { ...answer, ...registrationFields(answer) } : answer
  checkAuthenticatorData(request, Buffer.from(result.authenticatorData, 'base64'))
  return { ...result, credProps: request.credProps ? { rk: true } : undefined }
}

function checkClientData(request: PasskeyProviderRequest, answer: PasskeyProviderResult): void {
  const { kind, origin, challenge } = request
  const clientData = JSON.parse(Buffer.from(answer.clientDataJSON, 'base64').toString())
  // The request has its challenge in base64 and the client data in base64url, so it is encoded
  // anew before the comparison: "+/8=" becomes "-_8".
  const isForRequest =
    answer.kind === kind &&
    clientData.type === `webauthn.${kind}` &&
    clientData.origin === origin &&
    clientData.challenge === Buffer.from(challenge, 'base64').toString('base64url')
  if (!isForRequest) throw new Error('Invalid provider client data.')
}

function checkAuthenticatorData({ rpId, userVerification }: PasskeyProviderRequest, data: Buffer): void {
  // With verification required this is 0x01 | 0x04 = 0x05, so flags of 0x45 pass and 0x41 fail.
  // Otherwise presence alone is enough.
  const wanted = FLAGS.userPresent | (userVerification === 'required' ? FLAGS.userVerified : 0)
  const isForRequest =
    data.length >= SHORTEST_DATA &&
    data.subarray(0, FLAGS_AT).equals(createHash('sha256').update(rpId).digest()) &&
    (data[FLAGS_AT]! & wanted) === wanted
  if (!isForRequest) throw new Error('Invalid authenticator verification data.')
}

/** What sites ask for without reading CBOR themselves. */
function registrationFields({ id, attestationObject }: PasskeyProviderResult) {
  const attestation = firstItem(Buffer.from(attestationObject ?? '', 'base64'))
  const authData = attestation instanceof Map ? attestation.get('authData') : undefined
  // At least 55 bytes are needed here, or reading the two length bytes at 53 would run past the
  // end.
  const hasCredential =
    authData instanceof Uint8Array &&
    authData.length >= CREDENTIAL_ID_AT &&
    (authData[FLAGS_AT]! & FLAGS.hasCredential) !== 0
  if (!hasCredential) throw new Error('Invalid authenticator data.')
  const data = Buffer.from(authData)
  // An id of 32 bytes puts the key at 55 + 32 = 87.
  const keyAt = CREDENTIAL_ID_AT + data.readUInt16BE(CREDENTIAL_ID_LENGTH_AT)
  if (data.toString('base64', CREDENTIAL_ID_AT, keyAt) !== id) throw new Error('Credential ID mismatch.')
  const publicKey = createPublicKey({ format: 'jwk', key: webKey(firstItem(data.subarray(keyAt))) })
  return {
    authenticatorData: data.toString('base64'),
    publicKey: publicKey.export({ format: 'der', type: 'spki' }).toString('base64'),
    publicKeyAlgorithm: ES256.algorithm,
  }
}

function webKey(key: unknown): JsonWebKey {
  // Anything but a map is treated as an empty one, and so fails with the same error as an unknown
  // key type.
  const members = key instanceof Map ? key : new Map<number, unknown>()
  const [x, y] = [members.get(COSE.x), members.get(COSE.y)]
  const isKnown = (['type', 'algorithm', 'curve'] as const).every(
    member => members.get(COSE[member]) === ES256[member],
  )
  if (!isKnown || !(x instanceof Uint8Array) || !(y instanceof Uint8Array)) {
    throw new Error('Unsupported authenticator public key.')
  }
  const coordinate = (bytes: Uint8Array) => Buffer.from(bytes).toString('base64url')
  return { kty: 'EC', crv: 'P-256', x: coordinate(x), y: coordinate(y) }
}

function firstItem(bytes: Uint8Array): unknown {
  // Extension data may follow the key, which decoding the whole would refuse. Maps are needed
  // because COSE names its members by integers such as -2.
  const [item] = decodeFirst(bytes, { useMaps: true })
  return item
}
