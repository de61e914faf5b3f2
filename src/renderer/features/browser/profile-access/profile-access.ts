import { shallow } from 'zustand/vanilla/shallow'
import { asOne } from '../../../../domain/as-one'
import {
  type BrowserProfile,
  browserProfile,
  browserProfileKey,
  readBrowserProfiles,
} from '../../../../domain/browser/browser-profiles'
import type { BrowserTabView } from '../../../../domain/browser/browser-tab'
import {
  type BrowserProfileLease,
  type ProfileLeaseMode,
  readBrowserProfileLeases,
} from '../../../../domain/browser/profile-lease'
import { shownErrorMessage } from '../../../../domain/error-message'
import { parseJson } from '../../../../domain/parse-json'
import { t } from '../../../../locales/i18n'
import { featureStore } from '../../../model/state/feature-store'
import { keepInStorage } from '../../../model/state/keep-in-storage'
import { connectedServiceId, isRemoteMachine, isSnapshotCurrent } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { showErrorToast, showToast } from '../../../model/toasts/show-toast'
import { useBrowserProfiles } from '../profiles'
import { browserTabs } from '../tabs/browser-tabs'

/** What this computer has of a profile whose sign-ins continue between computers. */
export type BrowserProfileAccessState =
  /** The user has not let it continue here. */
  | { status: 'unasked' }
  | { status: 'preparing' }
  | { status: 'ready'; generation: string; storageOmitted: boolean }
  | { status: 'elsewhere'; holderName: string; requesting: boolean }
  | { status: 'error'; message: string }

/** How long another computer has for saving its sign-ins before they are taken without. */
const HANDOFF_WAIT_MS = 8000
const HANDOFF_POLL_MS = 700

interface ProfileAccess {
  /** All states are those of this service's profiles. */
  serviceId: string | null
  /** By profile key. One that is not there is not needed, or not asked for yet. */
  states: Readonly<Record<string, BrowserProfileAccessState>>
  /**
   * The profiles of other machines whose sign-ins the user lets continue here, by their services, keys and names. That a
   * profile continues, and which one it is, is its machine's word alone, and the machine gets all that is signed in to.
   */
  agreed: readonly string[]
}

export const profileAccess = featureStore<ProfileAccess>(() => ({ serviceId: null, states: {}, agreed: [] }))

/** The keys that a snapshot has shown to be ours since they were acquired. */
const confirmed = new Set<string>()
let clientId: string | undefined

/** Nothing for a profile that stays on this computer, whose pages need no access. */
export function useBrowserProfileAccess({
  browserProfileId,
}: BrowserTabView): BrowserProfileAccessState | undefined {
  const profile = browserProfile(useBrowserProfiles(), browserProfileId)
  const state = profileAccess.use(({ states }) => states[keyOf(profile)])
  const isAgreed = profileAccess.use(() => hasAgreed(profile))
  if (!profile.policy.continuation) return undefined
  if (!isAgreed) return { status: 'unasked' }
  return state ?? { status: 'preparing' }
}

/** Acquires the profiles that open tabs need, and gives them up when another computer wants or has them. */
export function keepProfileAccess(): () => void {
  return asOne(
    shell.subscribe(state => [connectedServiceId(state), state.snapshot], follow, { equalityFn: shallow }),
    browserTabs.subscribe(follow),
    profileAccess.subscribe(follow),
  )
}

export function keepAgreedProfiles(): () => void {
  return keepInStorage(profileAccess, 'agreed', 'quilfen.continuing-profiles.v1', readAgreed)
}

export function letProfileContinue(profile: BrowserProfile): void {
  profileAccess.setState(({ agreed }) => ({ agreed: [...agreed, agreementOn(profile)] }))
}

function hasAgreed(profile: BrowserProfile): boolean {
  return !isRemoteMachine(shell.getState()) || profileAccess.getState().agreed.includes(agreementOn(profile))
}

function agreementOn(profile: BrowserProfile): string {
  return `${profileAccess.getState().serviceId} ${keyOf(profile)} ${profile.name}`
}

function keyOf({ id }: BrowserProfile): string {
  return browserProfileKey(id || null)
}

function readAgreed(text: string | null): string[] {
  const stored = parseJson(text ?? '')
  return Array.isArray(stored) ? stored.map(String) : []
}

/** Asks the computer that uses the profile for it. One that does not answer loses it. */
export async function takeOverProfile(key: string): Promise<void> {
  const { serviceId, states } = profileAccess.getState()
  const state = states[key]
  if (serviceId === null) return
  if (state?.status === 'elsewhere') setState(serviceId, key, { ...state, requesting: true })
  await settle(serviceId, key, async () => {
    const deadline = Date.now() + HANDOFF_WAIT_MS
    let answer = await acquire(serviceId, key, 'request-handoff')
    while (answer.status !== 'ready' && Date.now() < deadline) {
      await new Promise(resolve => setTimeout(resolve, HANDOFF_POLL_MS))
      answer = await acquire(serviceId, key, 'request-handoff')
    }
    return answer.status === 'ready' ? answer : acquire(serviceId, key, 'force')
  })
}

export function retryProfile(key: string): void {
  const { serviceId } = profileAccess.getState()
  if (serviceId !== null) setState(serviceId, key, null)
}

function follow(): void {
  const state = shell.getState()
  const serviceId = connectedServiceId(state)
  if (serviceId !== profileAccess.getState().serviceId) {
    confirmed.clear()
    profileAccess.setState({ serviceId, states: {} })
    return
  }
  if (serviceId === null || !isSnapshotCurrent(state)) return
  const { states } = profileAccess.getState()
  const missing = neededKeys().filter(key => !states[key])
  if (missing.length > 0 && knowsClient()) {
    for (const key of missing) {
      setState(serviceId, key, { status: 'preparing' })
      void settle(serviceId, key, () => acquire(serviceId, key, 'if-free'))
    }
    return
  }
  const keysOf = (status: string) => Object.keys(states).filter(key => states[key]?.status === status)
  const [readyKeys, lostKeys] = [keysOf('ready'), keysOf('elsewhere')]
  if (readyKeys.length + lostKeys.length === 0) return
  const leases = readBrowserProfileLeases(state.snapshot?.browserProfileLeasesJson)
  for (const key of readyKeys) followLease(serviceId, key, leases[key])
  for (const key of lostKeys) {
    // Another window has brought it back to this computer.
    const { holder, handoffRequestedBy } = leases[key] ?? {}
    if (holder?.clientId === clientId && !handoffRequestedBy) setState(serviceId, key, null)
  }
}

/** The continuing profiles of all open tabs, as far as they may. */
function neededKeys(): string[] {
  const { tabs } = browserTabs.getState()
  if (tabs.length === 0) return []
  const profiles = readBrowserProfiles(shell.getState().snapshot?.browserProfilesJson)
  const needed = tabs
    .map(({ browserProfileId }) => browserProfile(profiles, browserProfileId))
    .filter(profile => profile.policy.continuation && hasAgreed(profile))
  return [...new Set(needed.map(keyOf))]
}

let asksForClient = false

/** Asks for the id once. Without it nothing is acquired. */
function knowsClient(): boolean {
  if (clientId !== undefined || asksForClient) return clientId !== undefined
  asksForClient = true
  quilfen.getBrowserClient().then(
    client => {
      clientId = client.clientId
      follow()
    },
    () => {},
  )
  return false
}

function followLease(serviceId: string, key: string, lease: BrowserProfileLease | undefined): void {
  if (lease?.holder?.clientId === clientId) {
    confirmed.add(key)
    if (lease?.handoffRequestedBy) handOff(serviceId, key, lease.handoffRequestedBy.name)
    return
  }
  // Until a snapshot has shown it to be ours, this may be news from before.
  if (!confirmed.delete(key)) return
  if (lease && !lease.holder) void acquireAgain(serviceId, key)
  else {
    relinquish(serviceId, key)
    const holderName = lease?.holder?.name
    setState(
      serviceId,
      key,
      holderName === undefined ? null : { status: 'elsewhere', holderName, requesting: false },
    )
  }
}

function handOff(serviceId: string, key: string, holderName: string): void {
  setState(serviceId, key, { status: 'elsewhere', holderName, requesting: false })
  quilfen
    .handOffBrowserProfile(storageOf(serviceId, key))
    .catch(failure => showErrorToast(t('browser.profileAccess.handOffFailed'), failure))
}

/** Nobody holds it any more, such as after a restart of the service. */
function acquireAgain(serviceId: string, key: string): Promise<void> {
  return settle(serviceId, key, async () => {
    const answer = await acquire(serviceId, key, 'if-free')
    if (answer.status !== 'ready') relinquish(serviceId, key)
    return answer
  })
}

/** What this computer has loaded is worth nothing any more. */
function relinquish(serviceId: string, key: string): void {
  quilfen.relinquishBrowserProfile(storageOf(serviceId, key)).catch(() => {})
}

async function settle(
  serviceId: string,
  key: string,
  work: () => Promise<BrowserProfileAccessState>,
): Promise<void> {
  const outcome = await work().catch(failure => ({
    status: 'error' as const,
    message: shownErrorMessage(failure),
  }))
  setState(serviceId, key, outcome)
}

async function acquire(
  serviceId: string,
  key: string,
  mode: ProfileLeaseMode,
): Promise<BrowserProfileAccessState> {
  const answer = await quilfen.acquireBrowserProfile(storageOf(serviceId, key), mode)
  if (answer.status === 'elsewhere') return { ...answer, requesting: false }
  confirmed.delete(key)
  if (answer.storageOmitted) {
    showToast({
      tone: 'warning',
      title: t('browser.profileAccess.storageOmittedTitle'),
      detail: t('browser.profileAccess.storageOmittedDetail'),
    })
  }
  return answer
}

function storageOf(serviceId: string, key: string) {
  const browserProfileId = key === browserProfileKey(null) ? null : key
  return { serviceId, browserProfileId, local: !isRemoteMachine(shell.getState()) }
}

/** Late news of a machine that the window has left is dropped. */
function setState(serviceId: string, key: string, state: BrowserProfileAccessState | null): void {
  const access = profileAccess.getState()
  if (access.serviceId !== serviceId) return
  const { [key]: _, ...others } = access.states
  profileAccess.setState({ states: state ? { ...others, [key]: state } : others })
}
