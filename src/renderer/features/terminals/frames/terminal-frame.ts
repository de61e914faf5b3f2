import type { TerminalFrameEvent } from '../../../../domain/service/service-event'
import type { TerminalGrid, TerminalInputEcho, TerminalSnapshot } from '../../../../domain/terminals/grid'

/** What a pane shows of its terminal: the rows at an offset from the newest output, 0 being the live screen. */
export interface TerminalFrame {
  /** A pane has another terminal after its program's end or its machine's, and that one counts anew. */
  terminalId: string
  sequence: bigint
  grid: TerminalGrid
  offsetFromBottom: bigint
  maximumOffsetFromBottom: bigint
  discardedRows: bigint
  inputEcho?: TerminalInputEcho | undefined
}

export function frameFromSnapshot(snapshot: TerminalSnapshot): TerminalFrame {
  return {
    terminalId: snapshot.terminalId,
    sequence: BigInt(snapshot.outputSequence),
    grid: snapshot.grid,
    ...scrollPosition(snapshot),
    inputEcho: snapshot.inputEcho,
  }
}

/**
 * The frame with a change applied, or undefined when the change does not fit and a snapshot is needed. The same frame
 * when it already shows the change.
 */
export function frameAfter(
  frame: TerminalFrame | undefined,
  change: TerminalFrameEvent,
): TerminalFrame | undefined {
  const sequence = BigInt(change.outputSequence)
  if (!frame) return undefined
  const { terminalId } = frame
  if (change.terminalId !== terminalId) return undefined
  if (sequence <= frame.sequence) return frame
  const { columns, rows, cursor, screen, input } = change
  const isNext = BigInt(change.baseOutputSequence) === frame.sequence
  if (!isNext || columns !== frame.grid.columns || rows !== frame.grid.rows) return undefined
  const lines = [...frame.grid.lines]
  for (const { row, line } of change.rowPatches) {
    if (!Number.isInteger(row) || row < 0 || row >= rows) return undefined
    lines[row] = line
  }
  return {
    terminalId,
    sequence,
    grid: { columns, rows, lines, cursor, screen, input },
    ...scrollPosition(change),
    inputEcho: change.inputEcho,
  }
}

/** The number of the first visible row, counted from the terminal's first one, so that output does not change it. */
export function firstRowOf(frame: TerminalFrame): bigint {
  return frame.discardedRows + frame.maximumOffsetFromBottom - frame.offsetFromBottom
}

/** Whether the program owns scrolling, so that selection and search have only the visible rows. */
export function isApplicationMode({ screen, input }: TerminalGrid): boolean {
  return screen === 'TERMINAL_SCREEN_ALTERNATE' || input.wheelRouting !== 'TERMINAL_WHEEL_ROUTING_HOST_SCROLL'
}

function scrollPosition(counts: TerminalSnapshot | TerminalFrameEvent) {
  return {
    offsetFromBottom: BigInt(counts.offsetFromBottom),
    maximumOffsetFromBottom: BigInt(counts.maximumOffsetFromBottom),
    discardedRows: BigInt(counts.discardedRows),
  }
}
