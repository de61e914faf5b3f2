import { isPlainRecord } from '../plain-record'
import { isUuid } from '../uuid'
import { isWholeNumber } from '../whole-number'

export const STORED_CREDENTIAL_KINDS = ['keychain-password', 'keychain-key'] as const
const CREDENTIAL_KINDS = ['system-agent', 'device-key', ...STORED_CREDENTIAL_KINDS] as const

export type StoredCredentialKind = (typeof STORED_CREDENTIAL_KINDS)[number]
export type CredentialKind = (typeof CREDENTIAL_KINDS)[number]

/** A saved SSH machine. It holds no secret and nothing that belongs to this device alone. */
export interface ConnectionProfile {
  connectionId: string
  serviceId: string
  displayName: string
  hostnames: string[]
  hostKeyFingerprints: string[]
  sshUsername: string
  sshPort: number
  credentialId: string
  credentialKind: CredentialKind
  operatingSystem: string
  architecture: string
  lastKnownServiceVersion: string
  createdAtUnixMs: string
  updatedAtUnixMs: string
}

/** Where a profile leads, as people write it. */
export function sshAddress({ sshUsername, hostnames, sshPort }: ConnectionProfile): string {
  return `${sshUsername}@${hostnames[0]}:${sshPort}`
}

/** Whether a connection that was made by the one also serves the other. */
export function isSameLogin(one: ConnectionProfile, other: ConnectionProfile): boolean {
  const login = (profile: ConnectionProfile) =>
    [sshAddress(profile), profile.credentialKind, ...profile.hostKeyFingerprints].join(' ')
  return login(one) === login(other)
}

/** When each removed profile was removed, by its id. They carry removals to the user's other devices. */
export type ProfileTombstones = Record<string, string>

/** A key that a server offers. Trust begins when the user pins its fingerprint in a profile. */
export interface HostKeyFingerprint {
  fingerprint: string
  /** Such as "ED25519". */
  algorithm: string
}

export const HOST_NAME = /^[A-Za-z0-9._:-]+$/

const TEXT_FIELDS = [
  'connectionId',
  'serviceId',
  'displayName',
  'sshUsername',
  'credentialId',
  'credentialKind',
  'operatingSystem',
  'architecture',
  'lastKnownServiceVersion',
  'createdAtUnixMs',
  'updatedAtUnixMs',
] as const

/** Throws at the first fault. Fields that a later version may add pass. */
export function validateProfile(value: unknown): asserts value is ConnectionProfile {
  if (!isPlainRecord(value)) throw new Error('Connection profile is invalid.')
  const mistyped = TEXT_FIELDS.find(field => typeof value[field] !== 'string')
  if (mistyped) throw new Error(`Connection profile ${mistyped} is invalid.`)

  const profile = value as unknown as ConnectionProfile
  const { serviceId, displayName, credentialKind, createdAtUnixMs, updatedAtUnixMs } = profile
  const rules: [holds: boolean, refusal: string][] = [
    [isUuid(profile.connectionId), 'Connection profile id is invalid.'],
    [serviceId === '' || isUuid(serviceId), 'Connection service id is invalid.'],
    [displayName.trim() !== '' && displayName.length <= 120, 'Connection display name is invalid.'],
    [isListOf(HOST_NAME, profile.hostnames), 'Connection hostnames are invalid.'],
    [
      isListOf(/^SHA256:[A-Za-z0-9+/]{43}$/, profile.hostKeyFingerprints),
      'Connection host keys are invalid.',
    ],
    [/^[A-Za-z0-9._-]+$/.test(profile.sshUsername), 'Connection username is invalid.'],
    [isWholeNumber(profile.sshPort, 1, 65_535), 'Connection port is invalid.'],
    [CREDENTIAL_KINDS.includes(credentialKind), 'Connection credential kind is invalid.'],
    [isUuid(profile.credentialId) === storesSecret(credentialKind), 'Connection credential id is invalid.'],
    [[createdAtUnixMs, updatedAtUnixMs].every(isUnixMs), 'Connection timestamps are invalid.'],
  ]
  for (const [holds, refusal] of rules) if (!holds) throw new Error(refusal)
}

export function validateTombstones(value: Record<string, unknown>): asserts value is ProfileTombstones {
  if (!Object.entries(value).every(([id, time]) => isUuid(id) && isUnixMs(time))) {
    throw new Error('Connection profile tombstone is invalid.')
  }
}

export function storesSecret(kind: CredentialKind): kind is StoredCredentialKind {
  return STORED_CREDENTIAL_KINDS.some(stored => stored === kind)
}

export function sortedByDisplayName(profiles: readonly ConnectionProfile[]): ConnectionProfile[] {
  return profiles.toSorted((one, other) => one.displayName.localeCompare(other.displayName))
}

export function isUnixMs(value: unknown): boolean {
  return typeof value === 'string' && /^[0-9]+$/.test(value)
}

function isListOf(pattern: RegExp, value: unknown): boolean {
  const fits = (entry: unknown) => typeof entry === 'string' && pattern.test(entry)
  return Array.isArray(value) && value.length > 0 && value.every(fits)
}
