import { isPlainRecord } from '../plain-record'

/** What a machine's service knows of browser profiles. Each keeps its own sign-ins and site data. */
export interface BrowserProfiles {
  revision: number
  profiles: BrowserProfile[]
  /** Of the profile that is always there and never listed. */
  defaultPolicy: BrowserProfilePolicy
}

export interface BrowserProfile {
  /** Empty for the default profile. */
  id: string
  name: string
  color: string
  policy: BrowserProfilePolicy
}

export interface BrowserProfilePolicy {
  /** Pages load through the network of a remote machine. */
  machineNetwork: boolean
  /** The sign-ins continue on other computers. */
  continuation: boolean
}

export const NO_PROFILE_POLICY: BrowserProfilePolicy = { machineNetwork: false, continuation: false }

export const DEFAULT_BROWSER_PROFILE: BrowserProfile = {
  id: '',
  name: 'Default',
  color: '#8b95a5',
  policy: NO_PROFILE_POLICY,
}

export const MAX_BROWSER_PROFILES = 24
/** In characters as the user sees them, emoji included. */
export const MAX_BROWSER_PROFILE_NAME = 40

export const BROWSER_PROFILE_COLORS = [
  '#3b82f6',
  '#10b981',
  '#f59e0b',
  '#ef4444',
  '#8b5cf6',
  '#ec4899',
  '#14b8a6',
  '#64748b',
]

/** Selects what a page stores, and whose network it uses. */
export interface BrowserStorageScope {
  serviceId: string
  browserProfileId: string | null
  /** The machine is this computer. */
  local: boolean
  machineNetwork?: boolean
  /** Names the copy of continued sign-ins that this computer has loaded. */
  continuationGeneration?: string | null
}

export const CONTINUATION_PARTITION_PREFIX = 'quilfen-browser-continued-'

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i

export function readBrowserProfiles(text: string | undefined): BrowserProfiles {
  if (!text) return { revision: 0, profiles: [], defaultPolicy: NO_PROFILE_POLICY }
  const value: unknown = JSON.parse(text)
  if (!isProfiles(value)) throw new Error('Invalid browser profiles received from the service.')
  return value
}

function isProfiles(value: unknown): value is BrowserProfiles {
  return (
    isPlainRecord(value) &&
    Number.isSafeInteger(value.revision) &&
    Number(value.revision) >= 0 &&
    Array.isArray(value.profiles) &&
    value.profiles.every(isProfile) &&
    isPolicy(value.defaultPolicy)
  )
}

function isProfile(value: unknown): value is BrowserProfile {
  return (
    isPlainRecord(value) &&
    isUuidShaped(value.id) &&
    typeof value.name === 'string' &&
    typeof value.color === 'string' &&
    /^#[0-9a-f]{6}$/i.test(value.color) &&
    isPolicy(value.policy)
  )
}

function isPolicy(value: unknown): value is BrowserProfilePolicy {
  return (
    isPlainRecord(value) &&
    typeof value.machineNetwork === 'boolean' &&
    typeof value.continuation === 'boolean'
  )
}

/** Without a look at the version, which other programs may leave out. */
export function isUuidShaped(value: unknown): value is string {
  return typeof value === 'string' && UUID.test(value)
}

/** The profile of a tab. One that was deleted elsewhere has become the default profile. */
export function browserProfile(
  { profiles, defaultPolicy }: BrowserProfiles,
  id: string | null,
): BrowserProfile {
  return profiles.find(profile => profile.id === id) ?? { ...DEFAULT_BROWSER_PROFILE, policy: defaultPolicy }
}

/** What service requests call a profile. */
export function browserProfileKey(id: string | null): string {
  return id ?? 'default'
}

/** The keys of all profiles whose sign-ins continue on other computers. */
export function continuingProfileKeys({ profiles, defaultPolicy }: BrowserProfiles): string[] {
  const continuing = profiles.filter(({ policy }) => policy.continuation).map(({ id }) => id)
  return defaultPolicy.continuation ? [browserProfileKey(null), ...continuing] : continuing
}

/** What the user has typed, as a profile's name; nothing when too little is left of it. */
export function normalizeBrowserProfileName(text: string): string | null {
  const name = [...text.replace(/\p{Cc}/gu, '').trim()].slice(0, MAX_BROWSER_PROFILE_NAME).join('')
  return name.trim() || null
}

/** The first colour that is free, or the next one when all are taken. */
export function nextBrowserProfileColor(profiles: readonly BrowserProfile[]): string {
  const free = BROWSER_PROFILE_COLORS.find(color => !profiles.some(profile => profile.color === color))
  return free ?? BROWSER_PROFILE_COLORS[profiles.length % BROWSER_PROFILE_COLORS.length]!
}

/** The colour that follows in the palette. A colour of the user's own leads to the first. */
export function colorAfter(color: string): string {
  const next = BROWSER_PROFILE_COLORS.indexOf(color) + 1
  return BROWSER_PROFILE_COLORS[next % BROWSER_PROFILE_COLORS.length]!
}

export function browserProfileInitial({ name }: BrowserProfile): string {
  return [...name.trim()][0]?.toLocaleUpperCase() ?? '?'
}

/** The default profile has its name in the language of the moment. */
export function withProfileDisplayName(profile: BrowserProfile, defaultName: string): BrowserProfile {
  return profile.id === '' ? { ...profile, name: defaultName } : profile
}

export function isBrowserStorageScope(value: unknown): value is BrowserStorageScope {
  if (!isPlainRecord(value)) return false
  const { serviceId, browserProfileId, local, machineNetwork, continuationGeneration: generation } = value
  return (
    isUuidShaped(serviceId) &&
    (browserProfileId === null || isUuidShaped(browserProfileId)) &&
    typeof local === 'boolean' &&
    (machineNetwork === undefined || typeof machineNetwork === 'boolean') &&
    (generation === undefined ||
      generation === null ||
      (typeof generation === 'string' && /^[a-z0-9]{8,32}$/.test(generation)))
  )
}

export function browserPartitionName(scope: BrowserStorageScope): string {
  const { serviceId, browserProfileId, local, continuationGeneration } = scope
  const machinePart = `${serviceId}-${browserProfileKey(browserProfileId)}`.toLowerCase()
  if (continuationGeneration)
    return `${CONTINUATION_PARTITION_PREFIX}${machinePart}-${continuationGeneration}`
  return local && browserProfileId === null ? 'quilfen-browser' : `quilfen-browser-${machinePart}`
}

/** The name of a partition that lasts. */
export function browserPartition(scope: BrowserStorageScope): string {
  return `persist:${browserPartitionName(scope)}`
}
