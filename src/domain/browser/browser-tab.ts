import { parseWebAddress } from '../web-address'
import type { ServiceSnapshot } from '../workspaces/snapshot'
import { findPaneInSnapshot, hasLiveAgent } from '../workspaces/snapshot-lookups'
import type { BrowserSessionRecord } from './browser-session'

/** An open browser tab as a window shows it. */
export interface BrowserTabView extends BrowserSessionRecord {
  serviceId: string
  /** Where this window's page is, once there is one: a site may have sent it on from `url`. */
  pageURL: string | null
  /** The kind of the agent that its reviews go to, while that agent is gone. */
  reviewDisconnectedAgentKind: string | null
}

/** Of a host with its port. Only a machine that means harm writes more there, which a window would draw for seconds. */
const LONGEST_TITLE = 260

export function browserTabView(
  record: BrowserSessionRecord,
  serviceId: string,
  previous?: BrowserTabView,
): BrowserTabView {
  const view: BrowserTabView = {
    ...record,
    // The end of a host says whose it is.
    title: record.title.slice(-LONGEST_TITLE),
    serviceId,
    pageURL: previous?.pageURL ?? null,
    reviewDisconnectedAgentKind: record.reviewAgentPaneId
      ? (previous?.reviewDisconnectedAgentKind ?? null)
      : null,
  }
  // An unchanged tab keeps its identity, so that nothing is drawn anew for it.
  return previous && isSameView(view, previous) ? previous : view
}

/** What a tab is called. A blank page has no name. */
export function browserTabTitle(url: string): string {
  return parseWebAddress(url)?.host ?? ''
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
    previewedPath: view.previewedPath,
  }
}

function isSameView(view: BrowserTabView, other: BrowserTabView): boolean {
  return (Object.keys(view) as (keyof BrowserTabView)[]).every(key => view[key] === other[key])
}
