/*
 * Plays a passkey provider in memory, with real P-256 keys and signatures. A request is parsed,
 * gets its client data, and goes to create or get, whose buffers are then all turned into base64.
 * The two share one map, so a passkey can be used only after the same provider has created it.
 */
import { createHash, generateKeyPairSync, type KeyObject, randomBytes, sign } from 'node:crypto'
import { encode } from 'cborg'
import type { PasskeyProviderResult } from '../../../domain/passkeys/passkey-messages'
import type { PasskeyProviderRequest } from '../browser-passkey-policy'
import type { PasskeyProvider } from '../passkey-provider'

/** Accounts with which the provider behaves badly. */
export const UNDECIDED_USER = 'undecided'
/**
 * Its client data carries the bytes of "another" as the challenge, so the answer does not match
 * the request.
 */
export const ALTERING_USER = 'altering'

const PRESENT_AND_VERIFIED = 0x05
const WITH_CREDENTIAL = 0x40

/** Passkeys in memory, whose user agrees to everything at once. */
export function softwarePasskeys(): PasskeyProvider {
  // The key is the id in base64, the form in which get looks it up among the request's
  // credentials.
  const passkeys = new Map<string, { rpId: string; userId: string; privateKey: KeyObject }>()

  const create = (request: PasskeyProviderRequest) => {
    const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
    const id = randomBytes(32)
    passkeys.set(id.toString('base64'), { rpId: request.rpId, userId: request.userId!, privateKey })
    const { x, y } = publicKey.export({ format: 'jwk' })
    const coseKey = new Map<number, unknown>([
      [1, 2],
      [3, -7],
      [-1, 1],
      [-2, Buffer.from(x!, 'base64url')],
      [-3, Buffer.from(y!, 'base64url')],
    ])
    // Laid out as the reader of answers expects: 37 bytes, 16 zeros, two length bytes, the id from
    // 55 and the key from 87. The high length byte can stay 0 because the id has only 32 bytes.
    const authData = Buffer.concat([
      authenticatorData(request, WITH_CREDENTIAL),
      Buffer.alloc(16),
      Buffer.from([0, id.length]),
      id,
      encode(coseKey),
    ])
    return { id, attestationObject: Buffer.from(encode({ fmt: 'none', attStmt: {}, authData })) }
  }
  const get = (request: PasskeyProviderRequest, clientDataJSON: Buffer) => {
    // An empty credentials list admits every passkey of the site, and the one created first wins.
    // Without a match the destructuring throws, so the request rejects.
    const [id, passkey] = [...passkeys].find(
      ([id, { rpId }]) =>
        rpId === request.rpId && (request.credentials.length === 0 || request.credentials.includes(id)),
    )!
    const data = authenticatorData(request, 0)
    // WebAuthn signs the authenticator data followed by the hash of the client data. The hash must
    // be of the very bytes that are returned, since JSON written anew could differ.
    const signed = Buffer.concat([data, createHash('sha256').update(clientDataJSON).digest()])
    return {
      id: Buffer.from(id, 'base64'),
      authenticatorData: data,
      signature: sign('sha256', signed, passkey.privateKey),
      userHandle: Buffer.from(passkey.userId, 'base64'),
    }
  }

  return {
    status: () => 'ready',
    async request(text) {
      const request = JSON.parse(text) as PasskeyProviderRequest
      const { kind, origin, name } = request
      // This promise never settles, and cancel does nothing about it, so whoever asks has to stop
      // waiting by its own means.
      if (name === UNDECIDED_USER) return new Promise<never>(() => {})
      const challenge =
        name === ALTERING_USER ? Buffer.from('another') : Buffer.from(request.challenge, 'base64')
      const clientData = { type: `webauthn.${kind}`, challenge: challenge.toString('base64url'), origin }
      const clientDataJSON = Buffer.from(JSON.stringify(clientData))
      const fields = kind === 'create' ? create(request) : get(request, clientDataJSON)
      const inBase64 = Object.entries({ clientDataJSON, ...fields }).map(([member, bytes]) => [
        member,
        bytes.toString('base64'),
      ])
      return JSON.stringify({
        kind,
        ...Object.fromEntries(inBase64),
      } satisfies Partial<PasskeyProviderResult>)
    },
    cancel() {},
  }
}

function authenticatorData({ rpId }: PasskeyProviderRequest, flags: number): Buffer {
  // The counter stays at zero and brings the data to 32 + 1 + 4 = 37 bytes. The flags are 0x45 for
  // a new passkey and 0x05 for a use.
  const counter = Buffer.alloc(4)
  return Buffer.concat([
    createHash('sha256').update(rpId).digest(),
    Buffer.from([PRESENT_AND_VERIFIED | flags]),
    counter,
  ])
}
