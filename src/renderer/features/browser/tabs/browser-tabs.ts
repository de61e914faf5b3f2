import { shallow } from 'zustand/vanilla/shallow'
import { hasComments, readBrowserReview } from '../../../../domain/browser/browser-review'
import type { BrowserSessionRecord } from '../../../../domain/browser/browser-session'
import { readBrowserSessions } from '../../../../domain/browser/browser-session'
import {
  type BrowserTabView,
  browserSessionRecord,
  browserTabView,
  withReviewAgent,
} from '../../../../domain/browser/browser-tab'
import { SessionEdits } from '../../../../domain/browser/session-edits'
import type { ServiceSnapshot } from '../../../../domain/workspaces/snapshot'
import { findPaneInSnapshot, scopeTabs } from '../../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../../locales/i18n'
import { leaveClosedElsewhere } from '../../../model/selection/leaf-keyboard'
import { featureStore } from '../../../model/state/feature-store'
import { connectedServiceId, machineId } from '../../../model/state/selectors'
import type { ShellState } from '../../../model/state/shell-state'
import { shell } from '../../../model/state/shell-store'
import { showErrorToast } from '../../../model/toasts/show-toast'

interface BrowserTabsState {
  /** The service whose tabs these are. */
  serviceId: string | null
  /** The connection profile over which the window reaches it; null on this computer. */
  connectionId: string | null
  /** The open ones, in the order in which they came. */
  tabs: readonly BrowserTabView[]
}

export const browserTabs = featureStore<BrowserTabsState>(() => ({
  serviceId: null,
  connectionId: null,
  tabs: [],
}))

const NO_TABS: readonly BrowserTabView[] = []

/** A machine's unsaved changes wait here while another one is shown. */
const editsByService = new Map<string, SessionEdits>()

/**
 * All open tabs of the shown machine, which keep their places while its connection is lost. Works as a selector for
 * `useShell`, too.
 */
export function openBrowserTabs({ snapshot, activeConnectionId }: ShellState): readonly BrowserTabView[] {
  const { serviceId, connectionId, tabs } = browserTabs.getState()
  return serviceId === snapshot?.serviceId && connectionId === activeConnectionId ? tabs : NO_TABS
}

/** The tabs of the shown workspace, or of none. */
export function shownBrowserTabs(state: ShellState): BrowserTabView[] {
  return openBrowserTabs(state).filter(({ workspaceId }) => workspaceId === state.selectedWorkspaceId)
}

export function browserTab(id: string): BrowserTabView | undefined {
  return browserTabs.getState().tabs.find(tab => tab.id === id)
}

export function useBrowserTab(id: string): BrowserTabView | undefined {
  return browserTabs.use(() => browserTab(id))
}

/** Until then nobody knows which pages a stored layout may name. */
export function areBrowserTabsKnown(state: ShellState): boolean {
  return browserTabs.getState().serviceId === connectedServiceId(state)
}

export function sessionEdits(serviceId: string): SessionEdits {
  const edits = editsByService.get(serviceId) ?? new SessionEdits(machineId(shell.getState()))
  editsByService.set(serviceId, edits)
  return edits
}

/** What cannot be saved counts as well. */
export function areBrowserTabsSaved(): boolean {
  const { serviceId } = browserTabs.getState()
  return serviceId === null || sessionEdits(serviceId).firstPending() === undefined
}

/** The tabs of all machines that have comments which are not saved yet. */
export function tabsWithUnsavedReview(): { machineId: string; record: BrowserSessionRecord }[] {
  return [...editsByService.values()].flatMap(edits =>
    edits.withUnsavedReview().map(record => ({ machineId: edits.machineId, record })),
  )
}

/** For a server that the user has given up with all that is unsaved there. */
export function dropBrowserEditsOfMachine(machine: string): void {
  for (const [serviceId, edits] of editsByService) {
    if (edits.machineId === machine) editsByService.delete(serviceId)
  }
}

/** Takes over what the service has sent. A list that cannot be read changes nothing. */
export function receiveBrowserSessions({ serviceId, browserSessionsJson }: ServiceSnapshot): void {
  try {
    const records = readBrowserSessions(browserSessionsJson)
    for (const { id, closed } of records) {
      if (closed && browserTab(id)) leaveClosedElsewhere(id)
    }
    sessionEdits(serviceId).receiveAll(records)
    showTabs(serviceId)
  } catch (failure) {
    showErrorToast(t('app.browser.syncFailed'), failure)
  }
}

/** Takes over a long review, which snapshots leave out. */
export function receiveBrowserReview(serviceId: string, record: BrowserSessionRecord, text: string): void {
  sessionEdits(serviceId).receiveReview(record, text)
  showTabs(serviceId)
}

/** Puts a tab's record into a new state, at once for the user and soon for everybody. */
export function editBrowserSession(serviceId: string, record: BrowserSessionRecord): void {
  const edits = sessionEdits(serviceId)
  const known = edits.find(record.id)
  if (known && shallow(known, { ...known, ...record })) return
  edits.edit(record)
  showTabs(serviceId)
}

/**
 * Also when it has just closed, or its service is no longer shown: the last words of a comment come then. A copied machine
 * has tabs with the same ids.
 */
export function changeBrowserTab(
  id: string,
  change: Partial<BrowserSessionRecord>,
  serviceId = browserTabs.getState().serviceId,
): void {
  if (serviceId === null) return
  const record = editsByService.get(serviceId)?.find(id)
  if (record) editBrowserSession(serviceId, { ...record, ...change })
}

/** The tab names what its page shows. */
export function followBrowserPage(id: string, pageURL: string): void {
  if (browserTab(id)?.pageURL === pageURL) return
  browserTabs.setState(({ tabs }) => ({
    tabs: tabs.map(tab => (tab.id === id ? { ...tab, pageURL } : tab)),
  }))
}

export function closeBrowserTab(id: string): void {
  const tab = browserTab(id)
  if (tab) editBrowserSession(tab.serviceId, browserSessionRecord(tab, true))
}

/** Brings back a tab that has been closed, here or elsewhere, among the temporary ones if its workspace has gone. */
export function reopenBrowserTab(id: string): void {
  const { serviceId } = browserTabs.getState()
  const { snapshot } = shell.getState()
  const record = serviceId === null ? undefined : sessionEdits(serviceId).find(id)
  if (serviceId === null || !snapshot || !record?.closed) return
  const workspaceId = scopeTabs(snapshot, record.workspaceId) ? record.workspaceId : null
  editBrowserSession(serviceId, { ...record, closed: false, workspaceId })
}

/** The closed tabs whose reviews went to the agent in that pane. */
export function closedReviewBrowsers(state: ShellState, paneId: string): BrowserSessionRecord[] {
  const serviceId = connectedServiceId(state)
  if (serviceId === null || findPaneInSnapshot(state.snapshot, paneId)?.pane.exited !== false) return []
  return sessionEdits(serviceId)
    .records()
    .filter(({ closed, reviewAgentPaneId }) => closed && reviewAgentPaneId === paneId)
}

/** A tab's reviews no longer go to that pane. A closed one with comments opens: only the pane led to it. */
export function disconnectReviewAgent(id: string, paneId: string): void {
  const { serviceId } = browserTabs.getState()
  const record = serviceId === null ? undefined : sessionEdits(serviceId).find(id)
  if (serviceId === null || record?.reviewAgentPaneId !== paneId) return
  editBrowserSession(serviceId, { ...record, reviewAgentPaneId: null, reviewAgentId: null })
  // Of a closed tab, a long text is not here.
  const { reviewStateJson } = record
  if (reviewStateJson === '' || hasComments(readBrowserReview(reviewStateJson))) reopenBrowserTab(id)
}

/** Works the tabs out anew, and ends the pages of those that have gone. */
function showTabs(serviceId: string): void {
  const state = shell.getState()
  const { snapshot, activeConnectionId } = state
  if (!snapshot || snapshot.serviceId !== serviceId) return
  const before = browserTabs.getState()
  const previous = before.tabs
  const tabs = sessionEdits(serviceId)
    .records()
    .filter(({ closed, workspaceId }) => !closed && scopeTabs(snapshot, workspaceId) !== undefined)
    .map(record => {
      const known = previous.find(({ id }) => id === record.id)
      return withReviewAgent(browserTabView(record, serviceId, known), snapshot)
    })
  const next = {
    serviceId,
    connectionId: activeConnectionId,
    tabs: shallow(tabs, previous) ? previous : tabs,
  }
  if (!shallow(next, before)) browserTabs.setState(next)
  letGo(previous, tabs)
}

/** The window shows another machine now. */
export function leaveBrowserTabs(): void {
  const { tabs } = browserTabs.getState()
  browserTabs.setState({ serviceId: null, connectionId: null, tabs: NO_TABS })
  letGo(tabs, NO_TABS)
}

function letGo(previous: readonly BrowserTabView[], tabs: readonly BrowserTabView[]): void {
  const report = (failure: unknown) => showErrorToast(t('app.browser.syncFailed'), failure)
  for (const { id, serviceId } of previous) {
    const isOpen = tabs.some(other => other.id === id && other.serviceId === serviceId)
    if (!isOpen) quilfen.destroyBrowserView(id).catch(report)
  }
}
