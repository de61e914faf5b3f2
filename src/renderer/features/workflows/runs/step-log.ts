import { holdsEventsAfter } from './readable-agent-log'
import { stripAnsi } from './strip-ansi'

/** A stretch of whole lines, which never changes once another one follows. */
export interface LogStretch {
  /** Counts from the log's beginning. */
  number: number
  text: string
  /** Whether its first line is among the events of an agent. */
  beginsInEvents: boolean
  /** Its own beginning was dropped. */
  isCut?: boolean
}

/** The end of a step's log, in stretches: what has been drawn need not be read or drawn again. */
export type StepLog = readonly LogStretch[]

const MOST_CHARACTERS = 2_000_000
const STRETCH_CHARACTERS = 32_768

export function appendToLog(log: StepLog, page: string): StepLog {
  const last = log.at(-1) ?? { number: 0, text: '', beginsInEvents: false }
  const stretches = [...log.slice(0, -1), ...divide({ ...last, text: last.text + stripAnsi(page) })]
  return dropFront(stretches)
}

export function isBeginningGone([first]: StepLog): boolean {
  return first !== undefined && (first.number > 0 || first.isCut === true)
}

function divide(stretch: LogStretch): LogStretch[] {
  const stretches = []
  let rest = stretch
  for (;;) {
    const end = rest.text.indexOf('\n', STRETCH_CHARACTERS) + 1
    if (end === 0 || end === rest.text.length) return [...stretches, rest]
    stretches.push({ ...rest, text: rest.text.slice(0, end) })
    rest = { ...cut(rest, end), number: rest.number + 1 }
  }
}

function dropFront(stretches: LogStretch[]): LogStretch[] {
  let excess = stretches.reduce((sum, { text }) => sum + text.length, 0) - MOST_CHARACTERS
  while (excess > 0) {
    const [first, ...others] = stretches as [LogStretch, ...LogStretch[]]
    const end = first.text.indexOf('\n', excess - 1) + 1
    if (end > 0 && end < first.text.length) return [{ ...cut(first, end), isCut: true }, ...others]
    // A single line without an end is cut where it has to be.
    if (others.length === 0) return [{ ...cut(first, excess), isCut: true }]
    excess -= first.text.length
    stretches = others
  }
  return stretches
}

/** The rest of a stretch, which still knows what its first line is. */
function cut(stretch: LogStretch, end: number): LogStretch {
  const dropped = stretch.text.slice(0, end).split('\n')
  const beginsInEvents = dropped.reduce(
    (before, line) => holdsEventsAfter(line, before),
    stretch.beginsInEvents,
  )
  return { ...stretch, text: stretch.text.slice(end), beginsInEvents }
}
