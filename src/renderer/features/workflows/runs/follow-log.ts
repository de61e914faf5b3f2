/** The pause between two readings of a log that still grows. */
const WORKFLOW_LOG_POLL_MS = 1000
const PAGE_BYTES = 262_144
const MOST_PAGES = 32

/** A step's log, and how far it has been read. */
export interface FollowedLog {
  runId: string
  node: string
  offset: number
}

/** Reads a log to its end and tells each new piece. A lost line is no reason to give up. Returns how to stop. */
export function followLog(log: FollowedLog, onText: (text: string) => void): () => void {
  let isStopped = false
  let timer: ReturnType<typeof setTimeout> | undefined
  /** False once there is nothing more to come. */
  const readPages = async (): Promise<boolean> => {
    for (let count = 1; ; count++) {
      const page = await quilfen.workflow('run_logs', { ...log, limit: PAGE_BYTES })
      if (isStopped) return false
      log.offset = page.nextOffset
      if (page.text) onText(page.text)
      const isAtEnd = page.nextOffset >= page.size
      if (isAtEnd || count === MOST_PAGES) return !isAtEnd || !page.finished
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
