/** What a page asks the desktop to show as a notification. */
export interface AlarmRequest {
  title: string
  subtitle?: string
  body: string
  category: AlarmCategory
  sound: boolean
  /** "background-only" shows nothing while a window of its machine is in front. */
  delivery: 'background-only' | 'always'
  /** Where a click leads. */
  target?: AlarmTarget
  /** Names the event. Every window of a machine hears of it and asks, and one alarm answers them all. */
  key?: string
}

export const ALARM_CATEGORIES = ['completion', 'attention', 'notification', 'test'] as const
export type AlarmCategory = (typeof ALARM_CATEGORIES)[number]

export type AlarmTarget =
  | AlarmPane
  | { notificationHistory: string }
  | { workflowRunId: string }
  | { settingsPage: string }
  | { codexNoDaemonPrompt: AlarmPane | null }

export type MachineTarget = AlarmTarget & { machineId: string }

/** Found again by the pane's id alone. The other two may be empty. */
export interface AlarmPane {
  workspaceId: string
  sessionTabId: string
  paneId: string
}

export type AlarmResult =
  | { shown: true }
  | { shown: false; reason: 'suppressed-foreground' | 'unsupported' | 'failed'; message: string }
