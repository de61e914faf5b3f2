import { parseWebAddress } from '../web-address'
import type { ServiceSnapshot } from '../workspaces/snapshot'
import { findPaneInSnapshot, hasLiveAgent } from '../workspaces/snapshot-lookups'
import type { BrowserSessionRecord } from './browser-session'
import { shouldRouteRemoteURL } from './remote-address'

/**
 * An open browser tab as a window shows it. Where its address is a remote machine's own, the machine's port also answers
 * on this computer for as long as the tab is open.
 */
export interface BrowserTabView extends BrowserSessionRecord {
  serviceId: string
  /** The remote machine's connection profile, when a route is needed. */
  routeProfileId: string | null
  routeForwardId: string | null
  routeReady: boolean
  /** The kind of the agent that its reviews go to, while that agent is gone. */
  reviewDisconnectedAgentKind: string | null
  /** Rises when the user asks for the page to be loaded again. */
  reloadRequest: number
}

/** `routeProfileId` is the shown remote machine's; null on this computer. */
export function browserTabView(
  record: BrowserSessionRecord,
  serviceId: string,
  routeProfileId: string | null,
  previous?: BrowserTabView,
): BrowserTabView {
  const isRouted = routeProfileId !== null && needsRoute(record.url)
  const profileId = isRouted ? routeProfileId : null
  const keepsRoute =
    previous?.serviceId === serviceId &&
    previous.routeProfileId === profileId &&
    isSameOrigin(previous.url, record.url)
  const routeForwardId = keepsRoute ? previous.routeForwardId : null
  const view: BrowserTabView = {
    ...record,
    serviceId,
    routeProfileId: profileId,
    routeForwardId,
    routeReady: !isRouted || routeForwardId !== null,
    reviewDisconnectedAgentKind: record.reviewAgentPaneId
      ? (previous?.reviewDisconnectedAgentKind ?? null)
      : null,
    reloadRequest: previous?.reloadRequest ?? 0,
  }
  // An unchanged tab keeps its identity, so that nothing is drawn anew for it.
  return previous && isSameView(view, previous) ? previous : view
}

/** Notes whether the agent that the tab's reviews go to still lives. */
export function withReviewAgent(view: BrowserTabView, snapshot: ServiceSnapshot): BrowserTabView {
  const { reviewAgentPaneId: paneId, reviewAgentId: agentId, reviewDisconnectedAgentKind: before } = view
  if (!paneId || !agentId) return view
  const kind = findPaneInSnapshot(snapshot, paneId)?.pane.agent?.kind ?? before ?? 'unknown'
  const reviewDisconnectedAgentKind = hasLiveAgent(snapshot, paneId, agentId) ? null : kind
  return reviewDisconnectedAgentKind === before ? view : { ...view, reviewDisconnectedAgentKind }
}

/** The terminal pane whose agent works with the page, while that very agent lives. */
export function connectedAgentPane({
  reviewAgentPaneId,
  reviewDisconnectedAgentKind,
}: BrowserTabView): string | null {
  return reviewDisconnectedAgentKind === null ? reviewAgentPaneId : null
}

/** Taking, changing or losing a route never changes the record. */
export function browserSessionRecord(view: BrowserTabView, closed = false): BrowserSessionRecord {
  return {
    id: view.id,
    workspaceId: view.workspaceId,
    revision: view.revision,
    url: view.url,
    title: view.title,
    closed,
    reviewAgentPaneId: view.reviewAgentPaneId,
    reviewAgentId: view.reviewAgentId,
    reviewStateJson: view.reviewStateJson,
    reviewRevision: view.reviewRevision,
    placementJson: view.placementJson,
    browserProfileId: view.browserProfileId,
  }
}

function needsRoute(url: string): boolean {
  const address = parseWebAddress(url)
  return address !== undefined && address.hostname !== '' && shouldRouteRemoteURL(address.hostname, true)
}

function isSameOrigin(url: string, other: string): boolean {
  return parseWebAddress(url)?.origin === parseWebAddress(other)?.origin
}

function isSameView(view: BrowserTabView, other: BrowserTabView): boolean {
  return (Object.keys(view) as (keyof BrowserTabView)[]).every(key => view[key] === other[key])
}
