import { shallow } from 'zustand/vanilla/shallow'
import { isControlLeaseError, isEntityNotFoundError } from '../../../domain/service/service-failures'
import type { ControlLease } from '../../../domain/terminals/control-lease'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { t } from '../../../locales/i18n'
import { subscribeServiceEvent } from '../events/service-events'
import { currentTab } from '../state/selectors'
import type { ShellState, TabLease } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { refreshInBackground, refreshSnapshot } from '../state/snapshot'
import { refusalWhenLeft, stillShown } from '../state/still-shown'
import { showErrorToast } from '../toasts/show-toast'

/**
 * One client at a time types into the terminals of a tab and sets their sizes. A window asks for control of the tab
 * that it shows, and gives it back when it leaves the tab. It takes control from another client only to write.
 */
export function keepTabControl(): () => void {
  const stopFollowing = shell.subscribe(
    state => [usableTabId(state), state.serviceIdentity],
    () => {
      const { currentLease } = shell.getState()
      if (currentLease && currentLease.tabId !== usableTabId(shell.getState())) giveBack(currentLease)
      void askForControl()
    },
    { equalityFn: shallow, fireImmediately: true },
  )
  const stopListening = subscribeServiceEvent(event => {
    const isOfShownTab =
      event.kind === 'controlLeaseChanged' && event.sessionTabId === usableTabId(shell.getState())
    const isOfAnyTab = event.kind === 'stateChanged' && event.reason === 'CONTROL_LEASE_CHANGED'
    if (isOfShownTab || isOfAnyTab) void askForControl()
  })
  return () => {
    stopFollowing()
    stopListening()
  }
}

/** The lease, if it is that tab's. */
export function leaseForTab(tabLease: TabLease | null, tabId: string | undefined): ControlLease | null {
  return tabLease && tabLease.tabId === tabId ? tabLease.lease : null
}

/** A tab with the epoch under which this window may write to it. */
export interface ControlledTab {
  tab: SessionTab
  epoch: string
}

/** The shown tab, if this window has control of it. */
export function controlledTab(state: ShellState): ControlledTab | undefined {
  const tab = currentTab(state)
  const lease = leaseForTab(state.currentLease, tab?.id)
  return tab && lease?.role === 'CONTROLLER' ? { tab, epoch: lease.epoch } : undefined
}

/** Asks for control of the shown tab as if nothing were known of its lease, and leaves it to whoever has it. */
export async function askForControl(): Promise<void> {
  shell.setState({ currentLease: null })
  const tabId = usableTabId(shell.getState())
  if (tabId !== undefined) await acquireControl(tabId, false)
}

/** Takes control of the shown tab in order to write, and gives the epoch to write under. Null when that fails. */
export function takeControl(): Promise<string | null> {
  const tabId = usableTabId(shell.getState())
  if (tabId === undefined) return Promise.resolve(null)
  if (!reacquireInFlight?.isShown()) {
    const attempt = { isShown: holdOn(tabId).isShown, epoch: controlOfPane(tabId) }
    reacquireInFlight = attempt
    void attempt.epoch.then(() => {
      if (reacquireInFlight === attempt) reacquireInFlight = undefined
    })
  }
  return reacquireInFlight.epoch
}

/** Somebody else may move the pane to another tab meanwhile, and the window shows that one then. */
async function controlOfPane(tabId: string): Promise<string | null> {
  const { selectedPaneId } = shell.getState()
  const epoch = await acquireControl(tabId, true)
  const state = shell.getState()
  const hasMoved = state.selectedPaneId === selectedPaneId && usableTabId(state) !== tabId
  return hasMoved ? takeControl() : epoch
}

/** Presses, keys and refused writes at the same time share one request. */
let reacquireInFlight: { isShown(): boolean; epoch: Promise<string | null> } | undefined

/** Writes into any tab under control taken for that. It is kept only if the window shows the tab. */
export async function withControlOf<Result>(
  tabId: string,
  write: (epoch: string) => Promise<Result>,
): Promise<Result> {
  const { isShown, giveBack } = holdOn(tabId)
  const refuseWhenLeft = refusalWhenLeft()
  const lease = await quilfen.acquireControl(tabId, true)
  refuseWhenLeft()
  if (lease?.role !== 'CONTROLLER') throw new Error('Terminal control is not available.')
  if (isShown()) shell.setState({ currentLease: { tabId, lease } })
  try {
    return await write(lease.epoch)
  } finally {
    if (!isShown()) giveBack(lease)
  }
}

/** Types a text into a pane of any tab, whoever has control of it. */
export function typeIntoPane(tabId: string, paneId: string, text: string): Promise<void> {
  return withControlOf(tabId, epoch => quilfen.sendInput(paneId, epoch, new TextEncoder().encode(text)))
}

/** Answers a failed write: with the epoch under which to send it again, or with null to drop it. */
export async function recoverTerminalInput(failure: unknown): Promise<string | null> {
  if (isControlLeaseError(failure)) {
    shell.setState({ currentLease: null })
    return takeControl()
  }
  if (isEntityNotFoundError(failure)) refreshInBackground()
  else showErrorToast(t('app.errors.terminalInput'), failure)
  return null
}

/** The epoch when this window has control now. Failures are shown. */
async function acquireControl(tabId: string, takeOver: boolean): Promise<string | null> {
  const { isShown, giveBack } = holdOn(tabId)
  try {
    const lease = await quilfen.acquireControl(tabId, takeOver)
    if (!lease) await refreshSnapshot()
    else if (isShown()) shell.setState({ currentLease: { tabId, lease } })
    else giveBack(lease)
    return isShown() && lease?.role === 'CONTROLLER' ? lease.epoch : null
  } catch (failure) {
    if (isShown()) showErrorToast(t('app.errors.takeControl'), failure)
    return null
  }
}

/** For after a wait, when a copied machine may show a tab of the same id. */
function holdOn(tabId: string) {
  const isOnSameMachine = stillShown('machine')
  return {
    isShown: () => isOnSameMachine() && usableTabId(shell.getState()) === tabId,
    /** What the window had on a machine that it has left is given back already. */
    giveBack: (lease: ControlLease) => isOnSameMachine() && giveBack({ tabId, lease }),
  }
}

function giveBack({ tabId, lease }: TabLease): void {
  // Without a connection there is nothing to give back.
  if (lease.role === 'CONTROLLER') quilfen.releaseControl(tabId, lease.epoch).catch(() => {})
}

function usableTabId(state: ShellState): string | undefined {
  return state.connectionState === 'connected' ? currentTab(state)?.id : undefined
}
