/** An agent's command for a page of the built-in browser, as the service relays it. */
export interface BrowserAutomationDispatch {
  browserId: string
  controllerId: string
  commandId: string
  /** After this time the command must not start any more. */
  deadlineUnixMs: string
  payloadJson: string
}

export type BrowserAutomationCommand =
  | { operation: 'attach'; browserId: string; paneId: string; controllerId: string }
  | { operation: 'detach'; browserId: string; controllerId: string }
  | { operation: 'complete'; browserId: string; commandId: string; payloadJson: string }
