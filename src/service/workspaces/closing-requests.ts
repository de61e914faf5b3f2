/*
 * Answers the requests that close a pane, a session tab or a workspace. A prepare request looks
 * the thing up, counts the panes in which a program runs, and gives a token for the thing's id and
 * the versions of its tabs. The close request looks everything up afresh and builds the same
 * subject again. It uses the token before it ends or removes anything, so a refusal leaves the
 * layout as it was.
 */
import type { BrowserSessions } from '../browser/browser-sessions'
import type { Confirmations } from '../requests/confirmations'
import type { RequestHandlers } from '../requests/requests'
import type { Pane } from '../terminals/pane'
import type { Terminals } from '../terminals/terminals'
import type { WorkbenchViews } from '../workbench/workbench-views'
import type { Closing } from './closing'
import type { Layout } from './layout'
import type { TabLayout } from './layout-record'
import { shownTab } from './shown-records'

/** Closing takes two steps: the user is told what would end, then the thing goes with the token of that answer. */
export function closingRequests(
  layout: Layout,
  terminals: Terminals,
  closing: Closing,
  workbenchViews: WorkbenchViews,
  browserSessions: BrowserSessions,
  confirmations: Confirmations,
) {
  // Asks about all panes at once and counts panes, not processes: a pane counts once, however many
  // programs it holds.
  const runningPrograms = async (panes: readonly Pane[]) => {
    const running = await Promise.all(panes.map(pane => terminals.holdsProgram(pane)))
    return running.filter(Boolean).length
  }

  return {
    async prepareClosePane({ paneId, expectedLayoutVersion }) {
      const pane = layout.pane(paneId)
      const tab = layout.tabWith(paneId, expectedLayoutVersion)
      const processRunning = await terminals.holdsProgram(pane)
      // The tab was read before the wait, and a change of its tree puts a new object in its place.
      // The token therefore names the version the client asked about, and no longer fits if the
      // tree changed meanwhile.
      return {
        closePaneConfirmation: { processRunning, token: confirmations.give(subjectOf(paneId, [tab])) },
      }
    },

    closePane({ paneId, expectedLayoutVersion, confirmationToken }) {
      const pane = layout.pane(paneId)
      const tab = layout.tabWith(paneId, expectedLayoutVersion)
      // The token is spent even when it does not fit, so after a refusal the client has to prepare
      // again.
      confirmations.use(confirmationToken, subjectOf(paneId, [tab]))
      const remaining = closing.closePane(pane)
      return remaining ? { sessionTab: shownTab(layout, remaining) } : {}
    },

    async prepareCloseSessionTab({ sessionTabId, expectedLayoutVersion }) {
      const tab = layout.tab(sessionTabId, expectedLayoutVersion)
      const runningProcessCount = await runningPrograms(layout.panesOf(tab))
      const token = confirmations.give(subjectOf(sessionTabId, [tab]))
      return { closeSessionTabConfirmation: { runningProcessCount, token } }
    },

    closeSessionTab({ sessionTabId, expectedLayoutVersion, confirmationToken }) {
      const tab = layout.tab(sessionTabId, expectedLayoutVersion)
      confirmations.use(confirmationToken, subjectOf(sessionTabId, [tab]))
      closing.closeTabs([tab])
    },

    async prepareCloseWorkspace({ workspaceId }) {
      // The look-up of the workspace refuses an unknown id, for which tabsOf alone would give an
      // empty list.
      const tabs = layout.tabsOf(layout.workspace(workspaceId).id)
      const panes = tabs.flatMap(tab => layout.panesOf(tab))
      return {
        closeWorkspaceConfirmation: {
          sessionTabCount: tabs.length,
          paneCount: panes.length,
          runningProcessCount: await runningPrograms(panes),
          token: confirmations.give(subjectOf(workspaceId, tabs)),
        },
      }
    },

    closeWorkspace({ workspaceId, confirmationToken }) {
      const workspace = layout.workspace(workspaceId)
      const tabs = layout.tabsOf(workspaceId)
      confirmations.use(confirmationToken, subjectOf(workspaceId, tabs))
      // The tabs go first, so that no announced layout holds tabs whose workspace is gone.
      closing.closeTabs(tabs)
      layout.change({ workspaces: layout.record.workspaces.filter(other => other !== workspace) })
      workbenchViews.forget(workspaceId)
      browserSessions.workspaceClosed(workspaceId)
    },
  } satisfies Partial<RequestHandlers>
}

/** Names a thing with the state of all tabs that closing it would change. */
function subjectOf(id: string, tabs: readonly TabLayout[]): string {
  // Workspace w with tab a at version 1 and tab b at version 3 gives "w a 1 b 3". A split in a
  // makes it "w a 2 b 3", and a tab added, closed or moved changes it too.
  return [id, ...tabs.map(tab => `${tab.id} ${tab.version}`)].join(' ')
}
