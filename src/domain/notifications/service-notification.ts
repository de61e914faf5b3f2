import { isPlainRecord } from '../plain-record'
import { flag, listOf, number, or, record, text, variant } from '../read-value'

/** The whole list must fit into one reply. */
export const MOST_NOTIFICATIONS = 500

/** What services send is shorter. A window needs a minute to draw the endless title of one that means harm. */
const LONGEST_TITLE = 1000
const LONGEST_BODY = 10_000

export interface ServiceNotification {
  id: string
  source: string
  title: string
  /** Markdown. */
  body: string
  /** ISO 8601. */
  createdAt: string
  seen: boolean
  merged: number
  target?: NotificationTarget | null
  actions?: NotificationAction[] | null
}

export type NotificationTarget =
  | { kind: 'pane'; workspaceId: string; sessionTabId: string; paneId: string }
  | { kind: 'workflowRun'; runId: string }

export type NotificationAction = (
  | { kind: 'openPane'; workspaceId: string; sessionTabId: string; paneId: string }
  | { kind: 'openWorkflowRun'; runId: string }
  | { kind: 'openSettings'; page: string }
  | { kind: 'promptCodexNoDaemon' }
) & { primary?: boolean | null }

export function isServiceNotification(value: unknown): value is ServiceNotification {
  const texts = ['id', 'source', 'title', 'body', 'createdAt']
  return isPlainRecord(value) && texts.every(name => typeof value[name] === 'string')
}

/** What a machine has sent, when it is a notification. Targets and buttons that nobody here knows are left out. */
export function readServiceNotification(value: unknown): ServiceNotification | undefined {
  return isServiceNotification(value) ? notification(value) : undefined
}

export const readServiceNotifications = listOf(readServiceNotification)

const words = or(text, '')
const place = { workspaceId: words, sessionTabId: words, paneId: words }

const notification = record<ServiceNotification>({
  id: words,
  source: words,
  title: value => words(value).slice(0, LONGEST_TITLE),
  body: value => words(value).slice(0, LONGEST_BODY),
  createdAt: words,
  seen: or(flag, false),
  merged: or(number, 0),
  target: or(variant<NotificationTarget>({ pane: place, workflowRun: { runId: words } }), null),
  actions: listOf(
    variant<NotificationAction>({
      openPane: { ...place, primary: flag },
      openWorkflowRun: { runId: words, primary: flag },
      openSettings: { page: words, primary: flag },
      promptCodexNoDaemon: { primary: flag },
    }),
  ),
})

/** Only a workflow has a name. */
export function notificationSource(source: string): { kind: 'workflow' | 'agent' | 'product'; name: string } {
  if (source.startsWith('workflow:')) return { kind: 'workflow', name: source.slice('workflow:'.length) }
  return { kind: source.startsWith('pane:') ? 'agent' : 'product', name: '' }
}
