import { setTimeout as sleep } from 'node:timers/promises'
import { readBrowserSessions } from '../../domain/browser/browser-session'
import { parseWebAddress } from '../../domain/web-address'
import type { ServiceSnapshot } from '../../domain/workspaces/snapshot'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import { pushesHeard } from '../../shell/channel'
import { inTime } from '../../shell/in-time'
import type { BrowserView } from '../browser/browser-view'
import { captureConnection } from '../files/captured-connection'
import type { Asker } from '../hub/answer-requests'
import type { SharedConnections } from '../machines/shared-connections'
import { attachBrowserAutomation } from './browser-automation'
import { createBrowserUploadStaging } from './browser-upload-staging'
import type { BrowserAutomationNavigation } from './driven-page'

const NAVIGATION_LIMIT_MS = 15_000
const LOOK_EVERY_MS = 50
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
  const ownerId = from.page
  const { key, client, remote, isCurrent } = captureConnection(connections, from)
  const files = createBrowserUploadStaging({
    userData,
    browserId,
    page: ownerId,
    openTransfer: remote
      ? async () => {
          if (!isCurrent()) throw new Error(CONNECTION_CHANGED)
          return connections.openFileTransfer(key)
        }
      : undefined,
  })
  const navigation: BrowserAutomationNavigation = {
    logicalURL: () => view.page.state.url,
    navigate: (address, active) =>
      navigateThroughRecord(client, browserId, paneId, view, address, () => active() && isCurrent()),
  }
  await attachBrowserAutomation({ browserId, paneId, view, client, ownerId }, navigation, files)
}

/** Saves the address in the tab's record, and waits until the tab's pane has led the page there. */
async function navigateThroughRecord(
  client: ServiceClient,
  browserId: string,
  paneId: string,
  view: BrowserView,
  address: string,
  active: () => boolean,
): Promise<void> {
  // A busy window has still to save where the page has gone last, and would then hold on to that address.
  await inTime(pushesHeard(view.window.page), NAVIGATION_LIMIT_MS)
  if (!active()) throw new Error(CONNECTION_CHANGED)
  const { page } = view
  const record = findSession(await client.getSnapshot(), browserId)
  if (record?.reviewAgentPaneId !== paneId) throw new Error('Browser agent changed.')
  if (record.url === address) {
    await page.load(page.state.url)
    return
  }
  const earlier = page.state.url
  const title = parseWebAddress(address)?.host ?? address
  await client.saveBrowserSession({ ...record, url: address, title }, record.revision)
  for (const end = Date.now() + NAVIGATION_LIMIT_MS; Date.now() < end; await sleep(LOOK_EVERY_MS)) {
    if (!active() || page.state.gone) throw new Error('Browser navigation was interrupted.')
    const { url, loading } = page.state
    if (!loading && (url !== earlier || url === address)) return
  }
  throw new Error('Browser navigation did not finish. Inspect the page before retrying.')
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
  const pane = snapshot.workspaces
    .filter(({ id }) => id === record.workspaceId)
    .flatMap(({ sessionTabs }) => sessionTabs)
    .flatMap(({ panes }) => panes)
    .find(({ id, agent }) => id === paneId && agent?.id === agentId)
  if (!pane || pane.exited || pane.agent?.state === 'EXITED') {
    throw new Error('This agent is no longer available in this workspace. Choose another agent.')
  }
  if (record.reviewAgentPaneId === paneId && record.reviewAgentId === agentId) return undefined
  return client.saveBrowserSession(
    { ...record, reviewAgentPaneId: paneId, reviewAgentId: agentId },
    record.revision,
  )
}

function findSession(snapshot: ServiceSnapshot, browserId: string) {
  return readBrowserSessions(snapshot.browserSessionsJson).find(
    ({ id, closed }) => id === browserId && !closed,
  )
}
