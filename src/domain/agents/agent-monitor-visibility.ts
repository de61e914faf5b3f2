/** The monitor floats above other programs, for as long as the user looks at none of the main windows. */
export function shouldShowAgentMonitor(window: {
  enabled: boolean
  hasMainWindows: boolean
  mainWindowFocused: boolean
}): boolean {
  return window.enabled && window.hasMainWindows && !window.mainWindowFocused
}

export interface ForegroundAgent {
  connected: boolean
  /** Nothing covers the selected pane. */
  terminalVisible: boolean
  documentVisible: boolean
  windowFocused: boolean
  completedUnread: boolean
  /** The service is being told already. */
  requestPending: boolean
}

/** Whether the user sees that the agent in the selected pane has finished. */
export function shouldMarkForegroundAgentSeen({ requestPending, ...conditions }: ForegroundAgent): boolean {
  return !requestPending && Object.values(conditions).every(holds => holds)
}
