/*
 * Connects the agent of a terminal pane to a browser page, and names an agent in the record of a
 * tab. Connecting captures the asker's connection once, builds the upload staging and the
 * navigation around it, and hands both to the automation. Their callbacks run later, so opening a
 * transfer and navigating first check that the captured connection is still the current one.
 * Recording works on its own: it reads a snapshot, checks the tab and the pane against it, and
 * saves a changed record.
 */
import { readBrowserSessions } from '../../domain/browser/browser-session'
import { quoted } from '../../domain/prompts/quoted'
import type { ServiceSnapshot } from '../../domain/workspaces/snapshot'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import { inTime } from '../../shell/in-time'
import type { BrowserView } from '../browser/browser-view'
import { captureConnection } from '../files/captured-connection'
import type { Asker } from '../hub/answer-requests'
import type { SharedConnections } from '../machines/shared-connections'
import { attachBrowserAutomation } from './browser-automation'
import { createBrowserUploadStaging } from './browser-upload-staging'
import type { BrowserAutomationNavigation } from './driven-page'

const NAVIGATION_LIMIT_MS = 15_000
const CONNECTION_CHANGED = 'Browser connection changed.'

/** Lets the agent in a terminal pane use a page of a window, on the machine that the window shows. */
export async function connectAgentToPage(
  connections: SharedConnections,
  from: Asker,
  browserId: string,
  paneId: string,
  view: BrowserView,
  userData: string,
): Promise<void> {
  const { windowId } = from
  const { key, client, remote, isCurrent } = captureConnection(connections, from)
  const files = createBrowserUploadStaging({
    userData,
    browserId,
    windowId,
    openTransfer: remote
      ? async () => {
          if (!isCurrent()) throw new Error(CONNECTION_CHANGED)
          return connections.openFileTransfer(key)
        }
      : undefined,
  })
  const navigation: BrowserAutomationNavigation = {
    // On Chromium's own error page the document's URL starts with chrome-error:, so the address
    // from the page's state is given instead.
    addressOf: ({ url }) => (url.startsWith('chrome-error:') ? view.page.state.url : url),
    takeLead: () => view.takeLead(),
    async navigate(address) {
      if (!isCurrent()) throw new Error(CONNECTION_CHANGED)
      // The load is wrapped in an object so that one that ends without a value still differs from
      // running out of time, which leaves nothing in end.
      const navigated = view.lead(address).then(load => ({ load }))
      const end = await inTime(navigated, NAVIGATION_LIMIT_MS)
      if (!end) throw new Error('Browser navigation did not finish. Inspect the page before retrying.')
      const { url = '', failure } = end.load ?? {}
      if (failure) throw new Error(`${quoted(url)} could not be loaded: ${failure.description}.`)
    },
  }
  await attachBrowserAutomation({ browserId, paneId, view, client, windowId }, navigation, files)
}

/** Names an agent in the record of a browser tab. Nothing when it stands there already. */
export async function recordBrowserAgent(
  client: ServiceClient,
  browserId: string,
  paneId: string,
  agentId: string,
): Promise<ServiceSnapshot | undefined> {
  const snapshot = await client.getSnapshot()
  const record = findSession(snapshot, browserId)
  if (!record) throw new Error('Browser is unavailable.')
  // The pane has to lie in the tab's own workspace and still hold this very agent. A pane whose
  // agent has been replaced is not found.
  const pane = snapshot.workspaces
    .filter(({ id }) => id === record.workspaceId)
    .flatMap(({ sessionTabs }) => sessionTabs)
    .flatMap(({ panes }) => panes)
    .find(({ id, agent }) => id === paneId && agent?.id === agentId)
  if (!pane || pane.exited || pane.agent?.state === 'EXITED') {
    throw new Error('This agent is no longer available in this workspace. Choose another agent.')
  }
  if (record.reviewAgentPaneId === paneId && record.reviewAgentId === agentId) return undefined
  // The revision is that of the record just read, so it belongs to the state that the checks above
  // have seen.
  return client.saveBrowserSession(
    { ...record, reviewAgentPaneId: paneId, reviewAgentId: agentId },
    record.revision,
  )
}

function findSession(snapshot: ServiceSnapshot, browserId: string) {
  // A closed session counts as missing.
  return readBrowserSessions(snapshot.browserSessionsJson).find(
    ({ id, closed }) => id === browserId && !closed,
  )
}
