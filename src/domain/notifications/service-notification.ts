import { isPlainRecord } from '../plain-record'
import { flag, listOf, number, or, record, text, variant } from '../read-value'

/** The whole list must fit into one reply. */
export const MOST_NOTIFICATIONS = 500

/**
 * What services send is shorter. Of one that means harm, an endless title takes a window a minute to draw, and an endless
 * id all the storage that the windows of other machines need.
 */
const LONGEST_TEXT = 1000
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

const words = (value: unknown) => (text(value) ?? '').slice(0, LONGEST_TEXT)
const place = { workspaceId: words, sessionTabId: words, paneId: words }

const notification = record<ServiceNotification>({
  id: words,
  source: words,
  title: words,
  body: value => (text(value) ?? '').slice(0, LONGEST_BODY),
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
