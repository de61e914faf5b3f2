/*
 * Makes every check before it changes anything: the pane must have a present agent, the address
 * must pass, and some client must be connected. After that the sessions open or reuse a tab, the
 * automation learns to expect its page for this pane, and clients are told twice, once that the
 * state changed and once what to show.
 */
import { isAgentPresent } from '../../domain/agents/agent-state'
import { requireWebAddress } from '../../domain/browser-automation/browser-command'
import { errorMessage } from '../../domain/error-message'
import type { BrowserReviewRequest } from '../../domain/service/service-event'
import type { Announcements } from '../connections/announcements'
import { invalidArgument } from '../requests/failure'
import type { Layout } from '../workspaces/layout'
import type { BrowserAutomation } from './browser-automation'
import type { BrowserSessions } from './browser-sessions'

export type OpenBrowserReview = (paneId: string, url: string, openNew: boolean) => void

/** Opens an address in a browser tab that the pane's agent works with, and shows it to the user. */
export function browserReviewOpener(
  layout: Layout,
  sessions: BrowserSessions,
  announcements: Announcements,
  automation: BrowserAutomation,
): OpenBrowserReview {
  return (paneId, url, openNew) => {
    const { agent } = layout.pane(paneId)
    const { id: sessionTabId, workspaceId } = layout.tabWith(paneId)
    if (!agent || !isAgentPresent(agent.state)) {
      throw invalidArgument('The browser page needs an agent, and this terminal has none now.')
    }
    const address = checked(url)
    // Throws when no client is connected. Done after the save, it would leave a tab behind that
    // nobody was shown.
    announcements.requireUser()
    const place = { workspaceId: workspaceId || null, paneId, agentId: agent.id }
    const browserId = sessions.openForAgent(place, address, openNew)
    automation.expectPage(browserId, paneId)
    announcements.stateChanged()
    const browserReviewRequested: BrowserReviewRequest = {
      browserId,
      workspaceId,
      sessionTabId,
      paneId,
      url: address,
      openNew,
    }
    // The state event waits 50 ms or less, while this one is sent at once and so carries the
    // address and ids itself.
    announcements.tellUser({ browserReviewRequested })
  }
}

function checked(url: string): string {
  try {
    return requireWebAddress(url)
  } catch (error) {
    throw invalidArgument(errorMessage(error))
  }
}
