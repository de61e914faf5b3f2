import { existsSync, readdirSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import {
  type BrowserProfiles,
  continuingProfileKeys,
  isUuidShaped,
} from '../../domain/browser/browser-profiles'
import { keychainUnavailable, NO_KEYCHAIN } from '../../domain/browser/continuation-unavailable'
import {
  type BrowserProfileLease,
  isLeaseClient,
  type LeaseClient,
  PROFILE_LEASE_MODES,
} from '../../domain/browser/profile-lease'
import { errorMessage } from '../../domain/error-message'
import { InTurn } from '../../domain/in-turn'
import { isPlainRecord } from '../../domain/plain-record'
import { SealingKey } from '../../shell/secrets/sealing-key'
import { Failure, invalidArgument } from '../requests/failure'
import { StateFile } from '../state/state-file'
import { hasKeyStore } from './key-store'
import { type SignInSlice, StoredSignIns } from './stored-sign-ins'

const LONGEST_NAME = 80

type Holders = Record<string, LeaseClient>

interface ContinuingProfile extends Pick<BrowserProfileLease, 'holder' | 'handoffRequestedBy'> {
  signIns: StoredSignIns
  /** What happens to the stored sign-ins happens one after another. */
  steps: InTurn
}

/**
 * The profiles whose sign-ins continue on other computers. One client at a time holds each of them, whatever becomes
 * of its connection, and it alone reads and writes what is stored.
 */
export class ContinuingProfiles {
  /** Why there can be none, in the words that clients know. */
  unavailable = hasKeyStore() ? '' : NO_KEYCHAIN
  private readonly profiles = new Map<string, ContinuingProfile>()
  private readonly key = new SealingKey('Browser sign-ins')
  /**
   * Outlives the service. Otherwise another computer could be the first to come back, and go on with older sign-ins
   * than the holder has.
   */
  private readonly holders: StateFile<Holders>

  constructor(
    private readonly folder: string,
    holdersPath: string,
    list: BrowserProfiles,
  ) {
    this.holders = new StateFile<Holders>(holdersPath, {}, readHolders)
    for (const key of continuingProfileKeys(list)) this.add(key)
    const abandoned = existsSync(folder) ? readdirSync(folder).filter(name => !this.profiles.has(name)) : []
    for (const name of abandoned) void rm(join(folder, name), { recursive: true, force: true })
  }

  /** Refuses a list in which more profiles continue while there is no key for them. */
  async prepare(list: BrowserProfiles): Promise<void> {
    if (continuingProfileKeys(list).every(key => this.profiles.has(key))) return
    try {
      await this.key.fetch()
      this.unavailable = ''
    } catch (error) {
      this.unavailable = hasKeyStore() ? keychainUnavailable(errorMessage(error)) : NO_KEYCHAIN
      throw new Failure('NOT_AVAILABLE', this.unavailable)
    }
  }

  /** What is stored of profiles that do not continue any more has gone when this settles. */
  async follow(list: BrowserProfiles): Promise<void> {
    const continuing = continuingProfileKeys(list)
    for (const key of continuing) if (!this.profiles.has(key)) this.add(key)
    const ended = [...this.profiles].filter(([key]) => !continuing.includes(key))
    for (const [key, profile] of ended) {
      this.setHolder(key, profile, null)
      this.profiles.delete(key)
    }
    await Promise.all(ended.map(([, { steps, signIns }]) => steps.run(() => signIns.delete())))
  }

  /** Tells whether anything has changed. */
  acquire(key: string, clientId: string, clientName: string, mode: number): boolean {
    const profile = this.profiles.get(key)
    if (!isUuidShaped(clientId) || !PROFILE_LEASE_MODES[mode])
      throw invalidArgument('The profile request is not valid.')
    if (!profile || profile.holder?.clientId === clientId) return false
    const client = { clientId, name: clientName.slice(0, LONGEST_NAME) }
    if (!profile.holder || PROFILE_LEASE_MODES[mode] === 'force') {
      this.setHolder(key, profile, client)
      return true
    }
    if (PROFILE_LEASE_MODES[mode] === 'if-free' || profile.handoffRequestedBy?.clientId === clientId)
      return false
    profile.handoffRequestedBy = client
    return true
  }

  release(key: string, clientId: string): boolean {
    const profile = this.profiles.get(key)
    if (profile?.holder?.clientId !== clientId) return false
    this.setHolder(key, profile, null)
    return true
  }

  read(key: string, clientId: string, offset: number): Promise<SignInSlice> {
    return this.asHolder(key, clientId, signIns => signIns.read(offset))
  }

  write(key: string, clientId: string, offset: number, slice: Uint8Array, eof: boolean): Promise<void> {
    return this.asHolder(key, clientId, signIns => signIns.write(offset, slice, eof))
  }

  /** Empty while no profile continues. */
  leasesText(): string {
    if (this.profiles.size === 0) return ''
    const leases = [...this.profiles].map(([key, { holder, handoffRequestedBy, signIns }]) => {
      const lease: BrowserProfileLease = { holder, handoffRequestedBy, snapshotRevision: signIns.revision }
      return [key, lease]
    })
    return JSON.stringify(Object.fromEntries(leases))
  }

  finish(): Promise<void> {
    return this.holders.finish()
  }

  private add(key: string): void {
    const signIns = new StoredSignIns(join(this.folder, key), this.key)
    const holder = this.holders.value[key] ?? null
    this.profiles.set(key, { holder, handoffRequestedBy: null, signIns, steps: new InTurn() })
  }

  private setHolder(key: string, profile: ContinuingProfile, holder: LeaseClient | null): void {
    profile.holder = holder
    profile.handoffRequestedBy = null
    const { [key]: _, ...others } = this.holders.value
    this.holders.set(holder ? { ...others, [key]: holder } : others)
  }

  private async asHolder<Result>(
    key: string,
    clientId: string,
    work: (signIns: StoredSignIns) => Promise<Result>,
  ): Promise<Result> {
    const profile = this.profiles.get(key)
    return (profile?.steps ?? new InTurn()).run(() => {
      // Another client may have taken the profile while this one waited for its turn.
      if (!profile || this.profiles.get(key) !== profile || profile.holder?.clientId !== clientId) {
        throw new Failure('PROFILE_LEASE_REQUIRED', 'This computer does not hold the browser profile.')
      }
      return work(profile.signIns)
    })
  }
}

function readHolders(stored: unknown): Holders {
  if (!isPlainRecord(stored) || !Object.values(stored).every(isLeaseClient)) {
    throw new Error('These are no holders of browser profiles.')
  }
  return stored as Holders
}
