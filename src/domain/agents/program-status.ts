/** All that a terminal has been told by the agent that runs in it. */
export interface ProgramStatus {
  /** Names this run of the agent. */
  runId: string
  kind: string
  processId: number
  /** The program and its arguments. */
  words: string[]
  /** Empty where the system does not tell. */
  folder: string
  /** The shell has the keyboard again, as after Ctrl+Z. */
  isSuspended: boolean
  /** The states that stand in its status reports: one for each matter that it reports on. */
  reports: string[]
  /** Rises with every change of those, so that a second "done" can be told from the first. */
  reportCount: number
  /** Empty, like the rows, once the agent reports its state itself. */
  title: string
  /** Without their margins, and with one blank row for several. */
  lastRows: string[]
}
