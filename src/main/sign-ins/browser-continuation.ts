import { createHash, randomBytes } from 'node:crypto'
import {
  type BrowserStorageScope,
  browserPartition,
  browserProfileKey,
  readBrowserProfiles,
} from '../../domain/browser/browser-profiles'
import {
  type BrowserClientIdentity,
  type BrowserProfileAccess,
  type ProfileLeaseMode,
  readBrowserProfileLeases,
} from '../../domain/browser/profile-lease'
import { InTurnByKey } from '../../domain/in-turn'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import { t } from '../../locales/i18n'
import { inTime } from '../../shell/in-time'
import { partition } from '../../shell/partitions'
import { type HeldProfileNotes, heldId } from './held-profile-notes'
import {
  emptySnapshot,
  exportSnapshot,
  importSnapshot,
  readSnapshot,
  type SignInSnapshot,
  writeSnapshot,
} from './sign-in-snapshot'
import { listStorage } from './site-storage'

const SAVE_EVERY_MS = 120_000
/** One sign-in changes many cookies. */
const COOKIES_QUIET_MS = 3000

/** A copy of the sign-ins on this computer, in a partition of its own. */
interface Load {
  generation: string
  partition: string
}

interface HeldBrowserProfile extends Load {
  id: string
  key: string
  client: ServiceClient
  /** Of the machine's sign-ins that this computer last read or wrote. */
  revision: number
  storageOmitted: boolean
  /** What the partition was like at the last save. */
  savedState?: string
  /** The digest of a save that the machine may have taken without an answer. */
  unanswered?: string
  stopSaving?: () => void
}

/**
 * Brings the sign-ins of continuing profiles here from their machines, and back. Chromium never lets go of a
 * partition, so each load has one of its own, which is removed at the next start.
 */
export class BrowserContinuation {
  private readonly held = new Map<string, HeldBrowserProfile>()
  /** What happens to one profile happens one after another. */
  private readonly turns = new InTurnByKey()
  private isEnding = false

  /** `closePages` settles when what they have stored is on the disk. Their tabs stay. */
  constructor(
    private readonly notes: HeldProfileNotes,
    private readonly clientIdentity: () => BrowserClientIdentity,
    private readonly closePages: (partition: string) => Promise<void>,
  ) {}

  get holding(): boolean {
    return this.held.size > 0
  }

  acquire(
    client: ServiceClient,
    scope: BrowserStorageScope,
    mode: ProfileLeaseMode,
  ): Promise<BrowserProfileAccess> {
    return this.turns.run(heldId(scope), async () => {
      // Windows see that nobody holds the profile any more, and would take it back.
      if (this.isEnding) throw new Error('The application is ending.')
      return this.acquireNow(client, scope, mode)
    })
  }

  /** Saves the sign-ins, and lets other computers have the profile. */
  handOff(scope: BrowserStorageScope): Promise<void> {
    return this.turns.run(heldId(scope), () => this.handOffNow(heldId(scope)))
  }

  /**
   * Forgets the sign-ins, which another computer has by now. When the profile does not continue any more, its own
   * machine keeps them.
   */
  relinquish(client: ServiceClient, scope: BrowserStorageScope): Promise<void> {
    const id = heldId(scope)
    return this.turns.run(id, async () => {
      this.held.get(id)?.stopSaving?.()
      this.held.delete(id)
      if (scope.local && (await hasStopped(client, scope))) return
      const note = this.notes.of(scope)
      this.notes.remove(id)
      if (note) await this.clear(note.partition)
    })
  }

  /** Before the end. Settles when all have been handed off or the time is over. */
  async handOffAll(timeoutMs: number): Promise<void> {
    this.isEnding = true
    const handOffs = [...this.held.keys()].map(id => this.turns.run(id, () => this.handOffNow(id)))
    await inTime(Promise.allSettled(handOffs), timeoutMs)
  }

  private async acquireNow(
    client: ServiceClient,
    scope: BrowserStorageScope,
    mode: ProfileLeaseMode,
  ): Promise<BrowserProfileAccess> {
    const id = heldId(scope)
    const key = browserProfileKey(scope.browserProfileId)
    const { clientId, name } = this.clientIdentity()
    const { browserProfileLeasesJson } = await client.acquireBrowserProfile(key, clientId, name, mode)
    const lease = readBrowserProfileLeases(browserProfileLeasesJson)[key]
    if (!lease) throw new Error('This browser profile does not continue on other computers.')
    const held = this.held.get(id)
    if (lease.holder?.clientId !== clientId) {
      held?.stopSaving?.()
      const holderName = lease.holder?.name ?? t('browser.profileAccess.anotherComputer')
      return { status: 'elsewhere', holderName }
    }
    if (held && held.revision >= lease.snapshotRevision) return this.keep(held, client)

    const { content, revision } = await client.readBrowserProfileSnapshot(key, clientId)
    // The machine has lost what it had, or taken the last save without an answer.
    if (held && (content.length === 0 || held.unanswered === digestOf(content))) {
      held.revision = revision
      held.savedState = undefined
      return this.keep(held, client)
    }
    const isFirst = content.length === 0
    const snapshot = isFirst ? await this.firstSnapshot(scope) : await readSnapshot(content)
    const load = await this.load(scope, snapshot, revision)
    const profile = { id, key, client, ...load, revision, storageOmitted: snapshot.storageOmitted }
    this.held.set(id, profile)
    this.note(profile)
    const access = this.keep(profile, client)
    if (isFirst) await this.save(profile)
    return access
  }

  /** Puts the sign-ins into a partition of their own, unless newer ones that rest on them are still here. */
  private async load(scope: BrowserStorageScope, snapshot: SignInSnapshot, revision: number): Promise<Load> {
    const held = this.held.get(heldId(scope))
    const note = this.notes.of(scope)
    if (!held && note?.revision === revision) {
      // Chromium forgets the cookies of a session when it ends.
      const ofSession = snapshot.cookies.filter(({ expires }) => expires === undefined)
      await partition(note.partition).addCookies(ofSession)
      return { generation: note.generation, partition: note.partition }
    }
    const generation = randomBytes(8).toString('hex')
    const name = browserPartition({ ...scope, continuationGeneration: generation })
    await importSnapshot(partition(name), snapshot)
    held?.stopSaving?.()
    if (note) await this.clear(note.partition)
    return { generation, partition: name }
  }

  private keep(held: HeldBrowserProfile, client: ServiceClient): BrowserProfileAccess {
    held.client = client
    this.startSaving(held)
    const { generation, storageOmitted } = held
    return { status: 'ready', generation, storageOmitted }
  }

  /** What the user has signed in to on the machine itself before the profile began to continue. */
  private async firstSnapshot(scope: BrowserStorageScope): Promise<SignInSnapshot> {
    if (!scope.local) return emptySnapshot()
    const name = this.notes.partitionOf(scope)
    await this.closePages(name)
    const ordinary = partition(name)
    return exportSnapshot(ordinary, await ordinary.cookies())
  }

  private async handOffNow(id: string): Promise<void> {
    const held = this.held.get(id)
    if (!held) return
    held.stopSaving?.()
    // Only then has Chromium written everything.
    await this.closePages(held.partition)
    const [saved] = await Promise.allSettled([this.save(held)])
    this.held.delete(id)
    if (saved.status === 'fulfilled') this.notes.remove(id)
    const release = held.client.releaseBrowserProfile(held.key, this.clientIdentity().clientId)
    const [released] = await Promise.allSettled([release])
    if (saved.status === 'fulfilled') await this.clear(held.partition)
    for (const result of [saved, released]) if (result.status === 'rejected') throw result.reason
  }

  /** The folder itself goes at the next start. */
  private async clear(name: string): Promise<void> {
    await this.closePages(name)
    const stored = partition(name)
    stored
      .clear('site-data')
      .then(() => stored.clear('cache'))
      .catch(() => {})
  }

  private startSaving(held: HeldBrowserProfile): void {
    if (held.stopSaving) return
    const stored = partition(held.partition)
    const save = () => this.saveInBackground(held)
    let wasInUse = true
    const regular = setInterval(() => {
      // Pages write until they have gone, and then nobody does.
      if (stored.inUse || wasInUse) save()
      wasInUse = stored.inUse
    }, SAVE_EVERY_MS)
    let pending: NodeJS.Timeout | undefined
    const stopWatching = stored.cookiesChanged(() => {
      clearTimeout(pending)
      pending = setTimeout(save, COOKIES_QUIET_MS)
    })
    held.stopSaving = () => {
      held.stopSaving = undefined
      clearInterval(regular)
      clearTimeout(pending)
      stopWatching()
    }
  }

  private saveInBackground(held: HeldBrowserProfile): void {
    // By its turn the profile may be another computer's.
    this.turns
      .run(held.id, async () => held.stopSaving && this.save(held))
      .catch(error => console.error('Could not save continuing browser sign-ins', error))
  }

  private async save(held: HeldBrowserProfile): Promise<void> {
    const stored = partition(held.partition)
    const cookies = await stored.cookies()
    const state = JSON.stringify([cookies, await listStorage(await stored.folder())])
    if (state === held.savedState) return
    const snapshot = await exportSnapshot(stored, cookies)
    const content = await writeSnapshot(snapshot)
    try {
      await held.client.writeBrowserProfileSnapshot(held.key, this.clientIdentity().clientId, content)
    } catch (error) {
      held.unanswered = digestOf(content)
      throw error
    }
    held.revision++
    held.storageOmitted = snapshot.storageOmitted
    held.savedState = state
    this.note(held)
  }

  private note({ id, partition, generation, revision }: HeldBrowserProfile): void {
    this.notes.set(id, { partition, generation, revision })
  }
}

/** False also for a profile that was deleted. */
async function hasStopped(
  client: ServiceClient,
  { browserProfileId }: BrowserStorageScope,
): Promise<boolean> {
  const { browserProfilesJson } = await client.getSnapshot()
  const { profiles, defaultPolicy } = readBrowserProfiles(browserProfilesJson)
  const policy =
    browserProfileId === null ? defaultPolicy : profiles.find(({ id }) => id === browserProfileId)?.policy
  return policy?.continuation === false
}

function digestOf(content: Uint8Array): string {
  return createHash('sha256').update(content).digest('hex')
}
