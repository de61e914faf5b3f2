import { stat } from 'node:fs/promises'
import type { Announcements } from '../connections/announcements'
import { cleanPath } from '../files/clean-path'
import type { Notifications } from '../notifications/notifications'
import { fileFailure, invalidArgument } from '../requests/failure'
import { stringValue } from '../state/value-readers'
import type { Layout } from '../workspaces/layout'
import type { ToolCaller } from './tool-callers'
import type { ToolVerbs } from './tool-messages'

/** What is given has come from outside, and is still to be checked. */
export type ToolHandlers = {
  [Verb in keyof ToolVerbs]: (
    given: Partial<Record<keyof ToolVerbs[Verb], unknown>>,
    caller: ToolCaller,
  ) => string | Promise<string>
}

export function toolVerbs(
  layout: Layout,
  notifications: Notifications,
  announcements: Announcements,
): ToolHandlers {
  return {
    notify(given, { pane }) {
      const message = { title: stringValue(given.title), body: stringValue(given.text) }
      if (message.title.trim() === '') throw invalidArgument('A notification needs a title.')
      if (!pane) {
        notifications.post({ ...message, source: 'cli' })
        return ''
      }
      const { id: sessionTabId, workspaceId } = layout.tabWith(pane.id)
      const place = { workspaceId, sessionTabId, paneId: pane.id }
      notifications.post({
        ...message,
        source: pane.agent && pane.agent.state !== 'EXITED' ? `pane:${pane.id}` : 'cli',
        target: { kind: 'pane', ...place },
        actions: [{ kind: 'openPane', ...place, primary: true }],
      })
      return ''
    },

    async open(given, caller) {
      const { workspaceId } = layout.tabWith(caller.requirePane().id)
      if (workspaceId === '')
        throw invalidArgument('Files open in a workspace, and this terminal is in none.')
      const path = cleanPath(stringValue(given.path))
      const found = await stat(path).catch(error => Promise.reject(fileFailure(error, path)))
      if (!found.isFile()) throw invalidArgument(`This is not a file: ${path}`)
      announcements.tellUser({ fileOpenRequested: { workspaceId, path } })
      return ''
    },
  }
}
