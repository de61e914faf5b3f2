import { isPlainRecord } from '../plain-record'
import { isUuidShaped } from './browser-profiles'

/**
 * How a client asks for a browser profile that another client may hold: take it, ask for it or force it. The protocol
 * names them by their places here.
 */
export const PROFILE_LEASE_MODES = ['if-free', 'request-handoff', 'force'] as const

/** No machine keeps more of one profile. */
export const LARGEST_SIGN_INS_BYTES = 160 * 1024 * 1024

export type ProfileLeaseMode = (typeof PROFILE_LEASE_MODES)[number]

export interface LeaseClient {
  clientId: string
  name: string
}

/** Who uses a profile whose sign-ins continue on other computers. */
export interface BrowserProfileLease {
  holder: LeaseClient | null
  /** Who has asked for it meanwhile. */
  handoffRequestedBy: LeaseClient | null
  /** Of the sign-ins that the machine keeps. */
  snapshotRevision: number
}

/** By the profiles' keys. */
export type BrowserProfileLeases = Record<string, BrowserProfileLease>

export function readBrowserProfileLeases(text: string | undefined): BrowserProfileLeases {
  if (!text) return {}
  const leases: unknown = JSON.parse(text)
  if (!isPlainRecord(leases) || !Object.values(leases).every(isLease)) {
    throw new Error('Invalid browser profile leases received from the service.')
  }
  return leases as BrowserProfileLeases
}

function isLease(value: unknown): value is BrowserProfileLease {
  return (
    isPlainRecord(value) &&
    [value.holder, value.handoffRequestedBy].every(client => client === null || isLeaseClient(client)) &&
    Number.isSafeInteger(value.snapshotRevision)
  )
}

export function isLeaseClient(value: unknown): value is LeaseClient {
  return isPlainRecord(value) && isUuidShaped(value.clientId) && typeof value.name === 'string'
}

/** What an attempt to use such a profile on this computer has come to. */
export type BrowserProfileAccess =
  /** Its pages open in the partition of this generation. */
  | { status: 'ready'; generation: string; storageOmitted: boolean }
  | { status: 'elsewhere'; holderName: string }

/** A client of machines, as they know it. */
export type BrowserClientIdentity = LeaseClient
