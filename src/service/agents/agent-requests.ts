/*
 * Serves one request by resolving its pane id through the layout and passing the pane to `Agents`.
 */
import type { RequestHandlers } from '../requests/requests'
import type { Layout } from '../workspaces/layout'
import type { Agents } from './agents'

export function agentRequests(layout: Layout, agents: Agents) {
  return {
    markAgentSeen: ({ paneId }) => agents.markSeen(layout.pane(paneId)),
  } satisfies Partial<RequestHandlers>
}
