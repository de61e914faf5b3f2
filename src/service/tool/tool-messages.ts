/** What the tool `quilfen` and the service say to each other: one line of JSON for each request and each reply. */

/** The verbs, with what they are given. */
export interface ToolVerbs {
  notify: { title: string; text: string }
  /** The path is absolute. */
  open: { path: string }
}

export type ToolCall = { [Verb in keyof ToolVerbs]: { verb: Verb; given: ToolVerbs[Verb] } }[keyof ToolVerbs]

export type ToolRequest = ToolCall & {
  /** From the variables of the terminal; empty elsewhere. */
  paneId: string
  paneKey: string
  /** Codex's background server has the variables of the pane that started it, whichever pane it works for. */
  isUnderCodexDaemon: boolean
}

/** `text` is for the caller to read. A failure is one sentence. */
export type ToolReply = { text: string } | { failure: string }
