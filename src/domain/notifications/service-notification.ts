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
