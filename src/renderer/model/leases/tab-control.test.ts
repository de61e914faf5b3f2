/*
 * Checks how a window gets, loses and hands back control of the tab it shows, with a second
 * computer as the rival client on the same service. Outcomes are read from three sides: the lease
 * in the shell store, what the rival hears or is granted, and the number of requests the page
 * sent. Leases change in answer to requests and events, so a test first waits until the store
 * shows the expected role and acts after that. Where an epoch matters, real input is sent under
 * it, since a stale one would be refused.
 */
import { expect, test, vi } from 'vitest'
import type { ServiceEvent } from '../../../domain/service/service-event'
import { openTemporaryTerminal } from '../../features/workspaces/temporary-terminal'
import { openPage } from '../../testing/open-page'
import { publishServiceEvent } from '../events/service-events'
import { splitFocusedPane } from '../panes/split-pane'
import { selectTemporaryTab } from '../selection/select-terminals'
import { currentTab } from '../state/selectors'
import { shell } from '../state/shell-store'
import { PointerClaim } from './pointer-claim'
import { recoverTerminalInput, takeControl } from './tab-control'

/**
 * Undefined while a request is under way, because asking for control clears the lease first. Hence
 * the waiting around it.
 */
const shownRole = () => shell.getState().currentLease?.lease.role

// The rival's count of lease events is the measure. It reaches 1 when the page takes over in order
// to write, and has to stay there when the page merely asks.
test('showing a tab takes control from nobody, writing does', async () => {
  const page = await openPage()
  const other = await page.anotherComputer()
  const heard = () => other.events.filter(({ kind }) => kind === 'controlLeaseChanged').length
  const tab = await other.quilfen.createTemporaryTab()
  await other.quilfen.acquireControl(tab.id, true)
  await vi.waitFor(() => expect(shownRole()).toBe('OBSERVER'))

  const epoch = await takeControl()
  expect(shell.getState().currentLease).toEqual({ tabId: tab.id, lease: { role: 'CONTROLLER', epoch } })
  await vi.waitFor(() => expect(heard()).toBe(1))

  // The page hears of this loss and asks again without taking over, so it ends as an observer.
  // That no further event follows can't be waited for as a condition, hence the fixed 200 ms
  // before the second count.
  await other.quilfen.acquireControl(tab.id, true)
  await vi.waitFor(() => expect(shownRole()).toBe('OBSERVER'))
  await new Promise(resolve => setTimeout(resolve, 200))
  expect(heard()).toBe(1)
})

// Covers both ways of giving back: leaving a tab whose lease is held, and leaving while the
// request is still on its way.
test('a tab that is left gives control back, also when it is granted only then', async () => {
  const page = await openPage()
  const other = await page.anotherComputer()
  // Asking without taking over yields CONTROLLER only if nobody else has the tab. The question has
  // an effect too: once it succeeds, the rival holds control, which is why the page must take over
  // below.
  const roleOfOther = async (tabId: string) => (await other.quilfen.acquireControl(tabId, false))?.role
  await openTemporaryTerminal()
  const first = currentTab(shell.getState())!
  await vi.waitFor(() => expect(shownRole()).toBe('CONTROLLER'))
  await openTemporaryTerminal()
  const second = currentTab(shell.getState())!
  await vi.waitFor(async () => expect(await roleOfOther(first.id)).toBe('CONTROLLER'))

  selectTemporaryTab(first)
  // Not awaited, so that the tab is left before the lease arrives. The late lease is then released
  // instead of stored, and the caller gets null, as its epoch is of no use any more.
  const takingOver = takeControl()
  selectTemporaryTab(second)
  expect(await takingOver).toBeNull()
  await vi.waitFor(async () => expect(await roleOfOther(first.id)).toBe('CONTROLLER'))
  expect(page.toasts).toEqual([])
})

test('a change of leases that names no tab is asked about', async () => {
  const page = await openPage()
  await openTemporaryTerminal()
  await vi.waitFor(() => expect(shownRole()).toBe('CONTROLLER'))
  const asked = page.count('acquireControl')
  // Without a tab id the page can't tell whether its own tab is meant, so it has to ask. The
  // request goes out before the first await in askForControl, so the count can be compared right
  // away.
  publishServiceEvent({ kind: 'stateChanged', reason: 'CONTROL_LEASE_CHANGED' } as ServiceEvent)
  expect(page.count('acquireControl')).toBe(asked + 1)
})

// Two layers merge the requests: PointerClaim hands the second press the promise of the first, and
// takeControl joins any caller to the attempt that is still running for the shown tab.
test('presses and keys at the same time take control once', async () => {
  const page = await openPage()
  await openTemporaryTerminal()
  await vi.waitFor(() => expect(shownRole()).toBe('CONTROLLER'))
  const before = page.count('acquireControl')

  const claim = new PointerClaim<string | null>()
  // A secondary button returns null without calling takeControl, so it adds nothing to the counts
  // below.
  expect(claim.claimFromPointer(2, takeControl)).toBeNull()
  const epochs = await Promise.all([
    claim.claimFromPointer(0, takeControl),
    claim.claimFromPointer(0, takeControl),
    takeControl(),
  ])
  expect(new Set(epochs).size).toBe(1)
  expect(page.count('acquireControl')).toBe(before + 1)
  // Both layers forget their promise once it has settled, so a later press sends a request of its
  // own: before + 1 for the burst, before + 2 now.
  await claim.claimFromPointer(0, takeControl)
  expect(page.count('acquireControl')).toBe(before + 2)
})

// The prefix of the message marks the failure as one of control. That leads to a takeover and a
// new epoch, while the full buffer leads to a toast and null.
test('a refused write takes control back, and other failures drop it', async () => {
  const page = await openPage()
  const other = await page.anotherComputer()
  await openTemporaryTerminal()
  const tab = currentTab(shell.getState())!
  await other.quilfen.acquireControl(tab.id, true)

  const epoch = await recoverTerminalInput(
    new Error('CONTROL_LEASE_REQUIRED: terminal control must be reacquired'),
  )
  // The service accepts the input, which shows that the epoch is valid now and not the one from
  // before the rival took over.
  await page.quilfen.sendInput(tab.panes[0]!.id, epoch!, new TextEncoder().encode('x'))
  expect(await recoverTerminalInput(new Error('Terminal input buffer is full.'))).toBeNull()
  expect(page.toasts).toEqual(['Terminal input failed: Terminal input buffer is full.'])
})

// The lease is granted for the old tab, but the pane has moved by the time the answer is handled.
// The selected pane is the same and the shown tab is not, so control is requested a second time,
// for the new tab.
test('control follows a pane that another computer moves while it is typed in', async () => {
  const page = await openPage()
  const other = await page.anotherComputer()
  await openTemporaryTerminal()
  await splitFocusedPane('RIGHT')
  const { id: tabId, layoutVersion } = currentTab(shell.getState())!
  const paneId = shell.getState().selectedPaneId!
  const { acquireControl } = page.quilfen
  page.quilfen.acquireControl = async (...given) => {
    // Restored before anything else, so that just the first request is held up. The one for the
    // new tab must go straight through, or the pane would be moved again.
    page.quilfen.acquireControl = acquireControl
    const lease = await acquireControl(...given)
    const place = { targetSessionTabId: tabId, before: false }
    await other.quilfen.detachPaneToTab({ paneId, ...place, expectedLayoutVersion: layoutVersion })
    // The old lease is held back until the page shows the new tab. Returned sooner, it would still
    // match the shown tab and the second request would not be needed.
    await vi.waitFor(() => expect(currentTab(shell.getState())!.id).not.toBe(tabId))
    return lease
  }
  const epoch = await takeControl()
  expect(currentTab(shell.getState())!.panes).toMatchObject([{ id: paneId }])
  await page.quilfen.sendInput(paneId, epoch!, new TextEncoder().encode('x'))
  expect(page.toasts).toEqual([])
})

test('a press on a tab that was closed elsewhere only refreshes the snapshot', async () => {
  const page = await openPage()
  await openTemporaryTerminal()
  const { snapshot } = shell.getState()
  // A random id that the service doesn't know stands for the closed tab. The service answers with
  // no lease rather than an error, which makes the page read the snapshot anew without a toast.
  const gone = { ...currentTab(shell.getState())!, id: crypto.randomUUID(), panes: [] }
  shell.setState({ snapshot: { ...snapshot!, temporaryTabs: [gone] } })
  selectTemporaryTab(gone)
  expect(await takeControl()).toBeNull()
  await vi.waitFor(() => expect(shell.getState().snapshot?.temporaryTabs).toEqual(snapshot!.temporaryTabs))
  expect(page.toasts).toEqual([])
})
