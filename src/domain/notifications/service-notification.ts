import { isPlainRecord } from '../plain-record'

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

/** Only a workflow has a name. */
export function notificationSource(source: string): { kind: 'workflow' | 'agent' | 'product'; name: string } {
  if (source.startsWith('workflow:')) return { kind: 'workflow', name: source.slice('workflow:'.length) }
  return { kind: source.startsWith('pane:') ? 'agent' : 'product', name: '' }
}
