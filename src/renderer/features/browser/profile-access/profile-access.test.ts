import { expect, test, vi } from 'vitest'
import { DEFAULT_BROWSER_PROFILE, NO_PROFILE_POLICY } from '../../../../domain/browser/browser-profiles'
import type { BrowserProfileAccess } from '../../../../domain/browser/profile-lease'
import { shell } from '../../../model/state/shell-store'
import { openPage } from '../../../testing/open-page'
import { saveBrowserProfiles } from '../profiles'
import { openBrowserView } from '../tabs/open-browser-view'
import { letProfileContinue, profileAccess, retryProfile, takeOverProfile } from './profile-access'

/** The test's service has no key store, without which no profile continues. */
vi.mock('../../../../shell/secrets/sealing-key', async load => {
  const { SealingKey, ...others } = await load<typeof import('../../../../shell/secrets/sealing-key')>()
  return {
    ...others,
    SealingKey: class extends SealingKey {
      override fetch = async () => Buffer.alloc(32)
    },
  }
})

const here = { clientId: crypto.randomUUID(), name: 'Here' }
const there = { clientId: crypto.randomUUID(), name: 'There' }
const ready: BrowserProfileAccess = { status: 'ready', generation: 'a'.repeat(16), storageOmitted: false }
const elsewhere: BrowserProfileAccess = { status: 'elsewhere', holderName: 'There' }
const KEY = 'default'

/** A page with a tab whose profile continues, beside a machine that answers as it is told to. */
async function openContinuingPage() {
  const { quilfen, toasts } = await openPage()
  const acquire = vi.fn<typeof quilfen.acquireBrowserProfile>(async () => ready)
  const handOff = vi.fn(async () => {})
  const relinquish = vi.fn(async () => {})
  Object.assign(quilfen, {
    getBrowserClient: async () => here,
    acquireBrowserProfile: acquire,
    handOffBrowserProfile: handOff,
    relinquishBrowserProfile: relinquish,
  })
  await saveBrowserProfiles(() => ({ defaultPolicy: { ...NO_PROFILE_POLICY, continuation: true } }))
  openBrowserView('https://example.org/')
  const tell = (holder: object | null, handoffRequestedBy: object | null = null) => {
    const leases = { [KEY]: { holder, handoffRequestedBy, snapshotRevision: 1 } }
    shell.setState(({ snapshot }) => ({
      snapshot: { ...snapshot!, browserProfileLeasesJson: JSON.stringify(leases) },
    }))
  }
  const state = () => profileAccess.getState().states[KEY]
  return { acquire, handOff, relinquish, tell, state, toasts }
}

test('a profile is acquired when a tab needs it, and handed over when another computer asks', async () => {
  const { acquire, handOff, relinquish, tell, state } = await openContinuingPage()
  await vi.waitFor(() => expect(state()).toEqual(ready))
  expect(acquire.mock.calls.map(([, mode]) => mode)).toEqual(['if-free'])

  // Older news must not take away what was just acquired.
  tell(there)
  expect(state()).toEqual(ready)
  tell(here)
  tell(here, there)
  expect(state()).toEqual({ ...elsewhere, requesting: false })
  expect(handOff).toHaveBeenCalledOnce()
  expect(relinquish).not.toHaveBeenCalled()
})

test('what another computer has taken is forgotten here, until another window takes it back', async () => {
  const { relinquish, tell, state } = await openContinuingPage()
  await vi.waitFor(() => expect(state()).toEqual(ready))
  tell(here)
  tell(there)
  expect(state()).toEqual({ ...elsewhere, requesting: false })
  expect(relinquish).toHaveBeenCalledOnce()
  tell(here)
  await vi.waitFor(() => expect(state()).toEqual(ready))
})

test('a computer that does not answer in time loses the profile', async () => {
  const { acquire, state } = await openContinuingPage()
  await vi.waitFor(() => expect(state()).toEqual(ready))
  acquire.mockClear()
  acquire.mockImplementation(async (_storage, mode) => (mode === 'force' ? ready : elsewhere))
  vi.useFakeTimers()
  try {
    const taking = takeOverProfile(KEY)
    await vi.advanceTimersByTimeAsync(9000)
    await taking
  } finally {
    vi.useRealTimers()
  }
  const modes = acquire.mock.calls.map(([, mode]) => mode)
  expect(modes.slice(0, -1)).toEqual(Array(13).fill('request-handoff'))
  expect(modes.at(-1)).toBe('force')
  expect(state()).toEqual(ready)
})

test('another machine gets the sign-ins of a profile only under the name that its user has let continue', async () => {
  const { acquire, state } = await openContinuingPage()
  await vi.waitFor(() => expect(state()).toEqual(ready))
  acquire.mockClear()
  shell.setState({ activeConnectionId: crypto.randomUUID() })
  retryProfile(KEY)
  letProfileContinue({ ...DEFAULT_BROWSER_PROFILE, name: 'Play' })
  expect(acquire).not.toHaveBeenCalled()
  letProfileContinue(DEFAULT_BROWSER_PROFILE)
  expect(acquire).toHaveBeenCalledOnce()
})
