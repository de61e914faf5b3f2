/**
 * The monitor floats above other programs for as long as it is on. Opening it takes the keyboard for a moment, so it
 * only does while a main window has that.
 */
export function shouldShowAgentMonitor(monitor: {
  enabled: boolean
  isOpen: boolean
  mainWindowFocused: boolean
}): boolean {
  return monitor.enabled && (monitor.isOpen || monitor.mainWindowFocused)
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
