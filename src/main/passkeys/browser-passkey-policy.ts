/*
 * Turns a page's passkey request, taken as unknown, into one with checked fields and filled-in
 * defaults, or throws. The address of the frame is judged first, then the relying party, then the
 * options; what both kinds share is built before a registration's own fields are added. The small
 * readers each check one value and throw a PasskeyError whose name and message describe the
 * refusal. No state is kept between calls.
 */
import { isIP } from 'node:net'
import { domainToASCII } from 'node:url'
import { getDomain } from 'tldts'
import { isPlainRecord } from '../../domain/plain-record'
import { PasskeyError } from './passkey-error'

/** What the provider is asked for. All bytes are in base64. */
export interface PasskeyProviderRequest {
  kind: 'create' | 'get'
  /**
   * Scheme, host and any port, taken from the frame's address and not from the request.
   */
  origin: string
  rpId: string
  challenge: string
  credentials: string[]
  userVerification: string
  /**
   * Milliseconds, between 1000 and 120000 whatever the site asked for.
   */
  timeout: number
  /** The rest is for registrations. */
  name?: string
  displayName?: string
  userId?: string
  attestation?: string
  credProps?: boolean
}

const ES256 = -7
const LONGEST_TEXT = 1024
const LONGEST_HOST = 253
/**
 * Counts decoded bytes, as the two limits for IDs do, while LONGEST_TEXT and LONGEST_HOST count
 * characters.
 */
const LONGEST_BYTES = 65_536
const LONGEST_CREDENTIAL_ID = 1024
const LONGEST_USER_ID = 64
const MOST_CREDENTIALS = 64
const TIMEOUT_MS = { least: 1000, usual: 60_000, most: 120_000 }

/** Gives what may be asked of the provider for the document at this address, or throws why nothing may. */
export function validatePasskeyRequest(pageRequest: unknown, frameAddress: string): PasskeyProviderRequest {
  const request = requireRecord(pageRequest)
  const { kind } = request
  if (kind !== 'create' && kind !== 'get') throw typeFault('Invalid passkey operation.')
  const { protocol, hostname, origin } = new URL(frameAddress)
  if (protocol !== 'https:' && !(protocol === 'http:' && hostname === 'localhost')) {
    throw new PasskeyError('SecurityError', 'Passkeys require HTTPS (or localhost).')
  }
  const rpId = relyingParty(request.rpId, hostname)
  if (!['optional', 'required', undefined].includes(request.mediation as string)) {
    const message = 'Conditional and silent passkey requests are not supported by this browser yet.'
    throw new PasskeyError('NotSupportedError', message)
  }
  // Read for sign-ins too, so a bad extension refuses either kind, though the result is passed on
  // for registrations only.
  const credProps = wantsCredentialProperties(request.extensions)
  const credentials = request.credentials ?? []
  // The default above has already made a list of null, so null must be looked for in the request
  // itself. Only a list left out counts as empty.
  if (request.credentials === null || !Array.isArray(credentials) || credentials.length > MOST_CREDENTIALS) {
    throw typeFault('Invalid credential list.')
  }
  const timeout = requireTimeout(request.timeout)
  const common: PasskeyProviderRequest = {
    kind,
    origin,
    rpId,
    challenge: requireBytes(request.challenge, 'challenge'),
    credentials: credentials.map(id => requireBytes(id, 'credential ID', LONGEST_CREDENTIAL_ID)),
    userVerification: choose(request.userVerification, ['preferred', 'required', 'discouraged']),
    timeout: Math.min(Math.max(timeout, TIMEOUT_MS.least), TIMEOUT_MS.most),
  }
  if (kind === 'get') return common
  const { algorithms } = request
  // ES256 may stand anywhere in the list: [-257, -7] passes, [-257] does not.
  if (!Array.isArray(algorithms) || !algorithms.includes(ES256)) {
    throw new PasskeyError('NotSupportedError', 'The credential provider requires ES256 support.')
  }
  return {
    ...common,
    name: requireText(request.name, 'user name'),
    // Sites that know no other name leave this one empty, as the standard wants it.
    displayName: request.displayName === '' ? '' : requireText(request.displayName, 'display name'),
    userId: requireBytes(request.userId, 'user ID', LONGEST_USER_ID),
    attestation: choose(request.attestation, ['none', 'indirect', 'direct']),
    credProps,
  }
}

/** The name for which the passkey holds: the site's own host, or a domain above it that one owner has. */
function relyingParty(asked: unknown, host: string): string {
  // Only a missing ID falls back to the host. An empty one goes to requireText and is refused.
  const name = asked === undefined ? host : requireText(asked, 'relying party ID', LONGEST_HOST).toLowerCase()
  // The host from the URL is already in ASCII form, so "bücher.example" has to become
  // "xn--bcher-kva.example" before the two can be compared.
  const rpId = domainToASCII(name)
  const isHostName = rpId.split('.').every(label => /^[a-z0-9]([a-z0-9-]*[a-z0-9])?$/.test(label))
  // With private domains allowed, github.io counts as a public suffix: it has no registrable
  // domain and is refused, while me.github.io passes. localhost has none either and needs its own
  // exception.
  const isOwned =
    isHostName &&
    isIP(rpId) === 0 &&
    (rpId === 'localhost' || getDomain(rpId, { allowPrivateDomains: true }) !== null)
  // The dot keeps the match on whole labels. Without it "ample.com" would pass for a.example.com.
  if (isOwned && (rpId === host || host.endsWith(`.${rpId}`))) return rpId
  const message = 'The relying party ID must belong to this website and cannot be a public suffix.'
  throw new PasskeyError('SecurityError', message)
}

function wantsCredentialProperties(value: unknown): boolean {
  if (value === undefined) return false
  // With credProps taken out, whatever remains has to be switched off, so { prf: {} } is refused.
  const { credProps, ...others } = requireRecord(value)
  // Chromium's own readers of JSON options add some that are off.
  if (Object.values(others).some(wish => wish !== false)) {
    throw new PasskeyError('NotSupportedError', 'This passkey request uses an unsupported extension.')
  }
  if (credProps !== undefined && typeof credProps !== 'boolean') {
    throw typeFault('Invalid credential properties extension.')
  }
  return credProps === true
}

function requireTimeout(value: unknown): number {
  if (value === undefined) return TIMEOUT_MS.usual
  // Zero is valid here, and the caller raises it to the least time. NaN and Infinity have to stop
  // here, since clamping would let NaN through.
  if (typeof value !== 'number' || !Number.isFinite(value) || value < 0) throw typeFault('Invalid timeout.')
  return value
}

function requireRecord(value: unknown): Record<string, unknown> {
  if (!isPlainRecord(value)) throw typeFault('Invalid passkey options.')
  return value
}

function requireText(value: unknown, label: string, longest = LONGEST_TEXT): string {
  if (typeof value === 'string' && value !== '' && value.length <= longest) return value
  throw typeFault(`Invalid ${label}.`)
}

/** Gives the text back, which has to be just as we would write the bytes ourselves. */
function requireBytes(value: unknown, label: string, most = LONGEST_BYTES): string {
  // Base64 takes four characters for three bytes. For 64 bytes that allows 88 characters, which
  // can hold 66 bytes, so the decoded length is checked as well. This first limit keeps overlong
  // text from being decoded at all.
  const text = requireText(value, label, 4 * Math.ceil(most / 3))
  const bytes = Buffer.from(text, 'base64')
  // Buffer skips characters it does not know and does without padding, so decoding alone refuses
  // nothing. Writing the bytes again shows the difference: "AAE" comes back as "AAE=".
  if (bytes.length > most || bytes.toString('base64') !== text) throw typeFault(`Invalid ${label}.`)
  return text
}

/** The first choice stands for none. */
function choose(value: unknown, choices: [string, ...string[]]): string {
  // Null is no omission and is refused like any unknown word.
  if (value === undefined) return choices[0]
  if (!choices.includes(value as string)) throw typeFault('Unsupported passkey option.')
  return value as string
}

function typeFault(message: string): PasskeyError {
  return new PasskeyError('TypeError', message)
}
