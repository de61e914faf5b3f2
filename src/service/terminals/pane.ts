import type { AgentRecord } from '../agents/agent-record'

/** A place for a terminal. It keeps its id wherever it moves, and whatever becomes of its shell. */
export interface Pane {
  readonly id: string
  title: string
  folder: string
  rows: number
  columns: number
  /** The foreground program by the name that tab icons know. */
  appKind: string
  terminal: PaneTerminal
  /** The pane from which an agent or a script has opened this one. */
  openedBy?: string
  /** The agent that runs in it, or did so last. */
  agent?: AgentRecord
}

export type PaneTerminal =
  /** Its shell is about to be found again, or to be started. */
  | { phase: 'awaited' }
  | { phase: 'running'; terminalId: string }
  /** The last screen can still be read. */
  | { phase: 'exited'; terminalId: string }
  | { phase: 'failed'; reason: string }
