/*
 * Defines what handlers for the tool's verbs look like, and supplies those that notify the user
 * and open a file. A notification may come from a workflow's step, a pane or neither, which
 * decides its source and where it leads. Opening a file needs a pane in a workspace, and the
 * request goes out only once the file has passed its check.
 */
import type { Announcements } from '../connections/announcements'
import { cleanPath } from '../files/clean-path'
import { requireFile } from '../files/require-file'
import type { Notifications } from '../notifications/notifications'
import { invalidArgument } from '../requests/failure'
import type { Layout } from '../workspaces/layout'
import type { Given, OperationName } from './operations'
import type { ToolCaller } from './tool-callers'
import type { ToolAnswer } from './tool-messages'

type Answer = string | ToolAnswer

/** Each answers a text for the caller to read. What it is given has been checked. */
export type ToolHandlers = {
  [Name in OperationName]: (given: Given<Name>, caller: ToolCaller) => Answer | Promise<Answer>
} & {
  /** Not for people or agents, and as Claude Code has said it. */
  limits(told: Record<string, unknown>, caller: ToolCaller): string
}

export function toolVerbs(layout: Layout, notifications: Notifications, announcements: Announcements) {
  return {
    notify({ title, text = '' }, { pane, step }) {
      const message = { title, body: text }
      if (message.title.trim() === '') throw invalidArgument('A notification needs a title.')
      // Must come before the check for a pane: a step has none, and its notification would lose
      // its link to the run.
      if (step) {
        const { source, runId } = step
        notifications.post({
          ...message,
          source,
          target: { kind: 'workflowRun', runId },
          actions: [{ kind: 'openWorkflowRun', runId, primary: true }],
        })
        return ''
      }
      // Without a pane there is no place to lead to, so neither target nor action is given.
      if (!pane) {
        notifications.post({ ...message, source: 'cli' })
        return ''
      }
      const { id: sessionTabId, workspaceId } = layout.tabWith(pane.id)
      const place = { workspaceId, sessionTabId, paneId: pane.id }
      // An agent that has not exited is named by its pane. Otherwise the source is the command
      // line, though the notification still leads to the pane.
      notifications.post({
        ...message,
        source: pane.agent && pane.agent.state !== 'EXITED' ? `pane:${pane.id}` : 'cli',
        target: { kind: 'pane', ...place },
        actions: [{ kind: 'openPane', ...place, primary: true }],
      })
      return ''
    },

    async open({ path: given }, caller) {
      const { id: paneId } = caller.requirePane()
      const { workspaceId } = layout.tabWith(paneId)
      if (workspaceId === '')
        throw invalidArgument('Files open in a workspace, and this terminal is in none.')
      // The cleaned path is both checked and announced, so the window is told of the same file
      // that was found.
      const path = cleanPath(given)
      await requireFile(path)
      announcements.tellUser({ fileOpenRequested: { workspaceId, path, paneId } })
      return ''
    },
  } satisfies Partial<ToolHandlers>
}
