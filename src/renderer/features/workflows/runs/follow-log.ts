import { appendToLog, type StepLog } from './step-log'

/** The pause between two readings of a log that still grows. */
const WORKFLOW_LOG_POLL_MS = 1000
const PAGE_BYTES = 262_144
const MOST_PAGES = 32

/** What is known of a step's log. */
export interface ReadLog {
  log: StepLog
  /** Where the rest begins. */
  offset: number
}

/**
 * Reads a log on to its end, and tells what there is now and then: of a long one most would be gone before it is seen.
 * A lost line is no reason to give up. Returns how to stop.
 */
export function followLog(
  step: { runId: string; node: string },
  read: ReadLog,
  onRead: (read: ReadLog) => void,
): () => void {
  let isStopped = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let [told, toldAt] = [read, performance.now()]
  const tell = () => {
    if (read.log !== told.log) onRead(read)
    ;[told, toldAt] = [read, performance.now()]
  }
  /** False once there is nothing more to come. */
  const readPages = async (): Promise<boolean> => {
    for (let count = 1; ; count++) {
      const page = await quilfen.workflow('run_logs', { ...step, offset: read.offset, limit: PAGE_BYTES })
      if (isStopped) return false
      read = { log: page.text ? appendToLog(read.log, page.text) : read.log, offset: page.nextOffset }
      const isAtEnd = page.nextOffset >= page.size
      const isOver = isAtEnd || count === MOST_PAGES
      if (isOver || performance.now() - toldAt > WORKFLOW_LOG_POLL_MS) tell()
      if (isOver) return !isAtEnd || !page.finished
    }
  }
  const poll = async () => {
    const pause = await readPages().then(
      goesOn => (goesOn ? WORKFLOW_LOG_POLL_MS : null),
      () => 3 * WORKFLOW_LOG_POLL_MS,
    )
    if (!isStopped && pause !== null) timer = setTimeout(poll, pause)
  }
  void poll()
  return () => {
    isStopped = true
    clearTimeout(timer)
  }
}
