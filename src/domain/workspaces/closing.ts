/** What closing would end, with the token that the closing request must carry. */
export interface ClosePaneConfirmation {
  processRunning: boolean
  token: string
}

export interface CloseSessionTabConfirmation {
  runningProcessCount: number
  token: string
}

export interface CloseWorkspaceConfirmation {
  sessionTabCount: number
  paneCount: number
  runningProcessCount: number
  token: string
}
