/** An agent's command for a page of the built-in browser, as the service relays it. */
export interface BrowserAutomationDispatch {
  browserId: string
  controllerId: string
  commandId: string
  /** After this time the command must not start any more. */
  deadlineUnixMs: string
  payloadJson: string
}

/** As a deadline: nobody waits for the command of this id any more. Clients of former versions find it too late. */
export const TAKEN_BACK = '0'

export type BrowserAutomationOperation =
  /** The payload is this computer's time, by which the deadlines of commands go. */
  | { operation: 'attach'; browserId: string; paneId: string; controllerId: string; payloadJson: string }
  | { operation: 'detach'; browserId: string; controllerId: string }
  /** Tells who has the page now: its user, or the agent. */
  | { operation: 'take-over' | 'hand-back'; browserId: string }
  | { operation: 'complete'; browserId: string; commandId: string; payloadJson: string }

/** What a command comes to. The texts are for the agent; a picture is a PNG in base64. */
export type BrowserActionResult =
  | { observation: string }
  | { image: string; mimeType: 'image/png'; observation: string }
  | { handedOff: true }
  | { error: string }

/** The service waits so long for a page to take a command, and then for what it comes to. */
export const COMMAND_START_MS = 10_000
const COMMAND_RESULT_MS = 60_000
const UPLOAD_RESULT_MS = 30 * 60_000

export function longestCommandMs(action: unknown): number {
  return action === 'upload' ? UPLOAD_RESULT_MS : COMMAND_RESULT_MS
}
