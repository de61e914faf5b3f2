/*
 * Runs the passkey policy on plain values, without a browser or a provider. A bare sign-in and a
 * full registration serve as valid requests, and the cases spread their changes over one of them,
 * so a refusal can be put down to the change. Accepted requests are compared with their defaults
 * and limits filled in, refused ones by their messages.
 */
import { expect, test } from 'vitest'
import type { PasskeyPageRequest } from '../../domain/passkeys/passkey-messages'
import { validatePasskeyRequest } from './browser-passkey-policy'

/**
 * Zero bytes in padded base64, so that a case can state its size in decoded bytes, which is what
 * the limits count.
 */
const bytes = (length: number) => Buffer.alloc(length).toString('base64')
const signIn: PasskeyPageRequest = { kind: 'get', challenge: 'AAE=' }
const registration: PasskeyPageRequest = {
  kind: 'create',
  challenge: 'AAE=',
  name: 'anna',
  displayName: 'Anna',
  userId: bytes(64),
  algorithms: [-257, -7],
}

test('a complete request gets what the site has left open', () => {
  // The port belongs to the origin but not to the relying party ID; path, query and fragment
  // appear in neither.
  const url = 'https://login.example.com:8443/in?x#y'
  expect(validatePasskeyRequest(signIn, url)).toEqual({
    kind: 'get',
    origin: 'https://login.example.com:8443',
    rpId: 'login.example.com',
    challenge: 'AAE=',
    credentials: [],
    userVerification: 'preferred',
    timeout: 60_000,
  })
  // An extension the policy does not know passes as long as it is false.
  const extensions = { credProps: true, enforceCredentialProtectionPolicy: false }
  expect(validatePasskeyRequest({ ...registration, displayName: '', extensions }, url)).toMatchObject({
    name: 'anna',
    displayName: '',
    attestation: 'none',
    credProps: true,
  })
  // Times out of range are moved to the nearest limit, not refused: 0 becomes 1000 and 600000
  // becomes 120000.
  const timeouts = [0, 5000, 600_000].map(
    timeout => validatePasskeyRequest({ ...signIn, timeout }, url).timeout,
  )
  expect(timeouts).toEqual([1000, 5000, 120_000])
})

/**
 * One message covers a foreign domain, a public suffix, an IP address and a host without a
 * registrable domain.
 */
const FOREIGN = 'The relying party ID must belong to this website and cannot be a public suffix.'

/** Each with the relying party that the site names, if any. */
const relyingParties: [url: string, asked: string | undefined, found: string][] = [
  ['https://a.b.example.co.uk/', 'EXAMPLE.co.uk', 'example.co.uk'],
  ['https://a.example.com/', 'b.example.com', FOREIGN],
  ['https://a.example.com/', 'ample.com', FOREIGN],
  ['https://example.co.uk/', 'co.uk', FOREIGN],
  ['https://me.github.io/', undefined, 'me.github.io'],
  ['https://me.github.io/', 'github.io', FOREIGN],
  ['https://bücher.example/', 'bücher.example', 'xn--bcher-kva.example'],
  ['https://192.168.1.1/', undefined, FOREIGN],
  ['https://[::1]/', undefined, FOREIGN],
  ['https://intranet/', undefined, FOREIGN],
  ['https://example.com/', '', 'Invalid relying party ID.'],
  ['http://localhost:3000/', undefined, 'localhost'],
  ['http://127.0.0.1:3000/', undefined, 'Passkeys require HTTPS (or localhost).'],
  ['http://example.com/', undefined, 'Passkeys require HTTPS (or localhost).'],
]

test.each(relyingParties)('%s asks for %s: %s', (url, rpId, found) => {
  // The sign-in's own address varies here, so both the host and the name asked for decide the
  // outcome.
  const ask = () => validatePasskeyRequest({ ...signIn, rpId }, url).rpId
  // Messages contain spaces and host names cannot, which tells the two sorts of expected value
  // apart.
  if (/ /.test(found)) expect(ask).toThrow(found)
  else expect(ask()).toBe(found)
})

/**
 * Sizes lie one above their limits. 1025 bytes take 1368 base64 characters, just as 1024 do, so
 * only the count of decoded bytes refuses them; the same holds for 65 and 64 with 88 characters.
 * "AAE" lacks its padding, and "-_8=" is in the URL alphabet, which would be written back as
 * "+/8=".
 */
const refusals: [changes: object, exception: string][] = [
  [{ kind: 'store' }, 'TypeError: Invalid passkey operation.'],
  [
    { mediation: 'conditional' },
    'NotSupportedError: Conditional and silent passkey requests are not supported by this browser yet.',
  ],
  [{ extensions: { prf: {} } }, 'NotSupportedError: This passkey request uses an unsupported extension.'],
  [{ extensions: { credProps: 1 } }, 'TypeError: Invalid credential properties extension.'],
  [{ extensions: null }, 'TypeError: Invalid passkey options.'],
  [{ credentials: null }, 'TypeError: Invalid credential list.'],
  [{ credentials: Array(65).fill('AAE=') }, 'TypeError: Invalid credential list.'],
  [{ credentials: [bytes(1025)] }, 'TypeError: Invalid credential ID.'],
  [{ timeout: null }, 'TypeError: Invalid timeout.'],
  [{ challenge: 'AAE' }, 'TypeError: Invalid challenge.'],
  [{ challenge: '-_8=' }, 'TypeError: Invalid challenge.'],
  [{ userVerification: 'always' }, 'TypeError: Unsupported passkey option.'],
  [{ algorithms: [-257] }, 'NotSupportedError: The credential provider requires ES256 support.'],
  [{ name: '' }, 'TypeError: Invalid user name.'],
  [{ userId: bytes(65) }, 'TypeError: Invalid user ID.'],
  [{ attestation: 'enterprise' }, 'TypeError: Unsupported passkey option.'],
]

test.each(refusals)('%j is refused', (changes, exception) => {
  const ask = () => validatePasskeyRequest({ ...registration, ...changes }, 'https://example.com/')
  // The error as text holds name and message, so both must match exactly. A plain string given to
  // toThrow would check no more than a part of the message.
  expect(ask).toThrow(expect.toSatisfy(error => String(error) === exception))
})
