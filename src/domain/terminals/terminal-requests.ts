import type { Agent } from '../agents/agent'

export interface PaneSize {
  paneId: string
  rows: number
  columns: number
}

/** Marks the place of a write in a pane's input stream: the count of bytes up to and with this write. */
export interface InputMarker {
  streamId: string
  sequence: string
  /** The terminal that its user has seen last in the pane. No other one gets it. */
  terminalId?: string
}

/** What became of a write. A vanished pane and a lost lease are expected, so they are answers, not failures. */
export type TerminalInputResult =
  { accepted: true } | { accepted: false; error: 'ENTITY_NOT_FOUND' | 'CONTROL_LEASE_REQUIRED' }

/** A prompt for the agent in a pane, as the window knows that agent. */
export interface PromptInput {
  text: string
  /** As PNG. They go ahead of the text. */
  images: Uint8Array[]
  agent: Pick<Agent, 'id' | 'state' | 'hasDraft'>
  /** When it stands there already, the time that the agent's state had then. */
  pastedAt: string | undefined
}

/** The colours with which a terminal answers the programs that ask for them. */
export interface TerminalAppearance {
  foreground: number
  background: number
  cursor: number
  colorScheme: 'light' | 'dark'
  defaultCursorStyle: 'block' | 'bar' | 'underline'
}

export interface TerminalPathResolution {
  candidateIndex: number
  path: string
  found: boolean
}
