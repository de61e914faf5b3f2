import type { Given, OperationName } from './operations'

/** What the tool `quilfen` and the service say to each other: one line of JSON for each request and each reply. */

/** What Claude Code tells its status line, of which the service takes the limits. Agents and people have no use for it. */
export interface StatusLineCall {
  verb: 'limits'
  given: Record<string, unknown>
}

export type OperationCall = {
  [Name in OperationName]: { verb: Name; given: Given<Name> }
}[OperationName]

export type ToolCall = OperationCall | StatusLineCall

export type ToolRequest = ToolCall & {
  /** From the variables of the terminal; empty elsewhere. */
  paneId: string
  paneKey: string
  /** From the variables of a workflow's step, which is in no terminal. */
  stepKey: string
  /** Codex's background server has the variables of the pane that started it, whichever pane it works for. */
  isUnderCodexDaemon: boolean
  /** An agent can look at a picture in the reply. A terminal gets the path of a file. */
  seesPictures: boolean
}

/** `text` is for the caller to read, and the picture is a PNG in base64. */
export interface ToolAnswer {
  text: string
  picture?: string
}

/** A failure is one sentence. */
export type ToolReply = ToolAnswer | { failure: string }
