import { parseWebAddress } from '../web-address'
import type { ServiceSnapshot } from '../workspaces/snapshot'
import { findPaneInSnapshot, hasLiveAgent } from '../workspaces/snapshot-lookups'
import { rebaseURL } from './browser-route'
import type { BrowserSessionRecord } from './browser-session'
import { shouldRouteRemoteURL } from './remote-address'

/** An open browser tab as a window shows it. Where the record has a remote machine's own address, it needs a route. */
export interface BrowserTabView extends BrowserSessionRecord {
  serviceId: string
  /** What the page loads. */
  url: string
  /** The record's address, when the page is reached through a route. */
  remoteURL: string | null
  /** The remote machine's connection profile, when a route is needed. */
  routeProfileId: string | null
  routeForwardId: string | null
  /** The address on this computer's end of the route. */
  routeEndpoint: string | null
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
    (isRouted ? isSameOrigin(previous.remoteURL, record.url) : previous.url === record.url)
  const route = keepsRoute ? previous : undefined
  const endpoint = route?.routeEndpoint ?? null
  const view: BrowserTabView = {
    ...record,
    serviceId,
    url: isRouted && endpoint ? rebaseURL(record.url, record.url, endpoint) : record.url,
    remoteURL: isRouted ? record.url : null,
    routeProfileId: profileId,
    routeForwardId: route?.routeForwardId ?? null,
    routeEndpoint: endpoint,
    routeReady: !isRouted || Boolean(route?.routeForwardId),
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
  const { url, routeEndpoint, remoteURL } = view
  return {
    id: view.id,
    workspaceId: view.workspaceId,
    revision: view.revision,
    url: rebaseURL(url, routeEndpoint ?? url, remoteURL),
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

function isSameOrigin(url: string | null, other: string): boolean {
  return url !== null && parseWebAddress(url)?.origin === parseWebAddress(other)?.origin
}

function isSameView(view: BrowserTabView, other: BrowserTabView): boolean {
  return (Object.keys(view) as (keyof BrowserTabView)[]).every(key => view[key] === other[key])
}
