import type { SystemMetrics } from '../../../../domain/machines/system-records'
import { featureStore } from '../../../model/state/feature-store'
import { machineViewKey } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'

const PAUSE_MS = 5000
/** Without a graphics card, each new text in the status bar takes a tenth of a second of processor time. */
const SMALL_CHANGE_PERCENT = 5
const SMALL_CHANGE_PAUSE_MS = 30_000

/** The load of the shown machine, null while it is not known. */
export const systemMetrics = featureStore<{ metrics: SystemMetrics | null }>(() => ({ metrics: null }))

/** Reads it again and again while the page is visible and connected, and never twice at once. */
export function keepSystemMetrics(): () => void {
  /** A machine that does not answer must not hold up the next one. */
  let reading: object | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let shownAt = 0

  const show = (metrics: SystemMetrics | null) => {
    const isDue = performance.now() - shownAt >= SMALL_CHANGE_PAUSE_MS
    if (!isDue && isNearly(systemMetrics.getState().metrics, metrics)) return
    shownAt = performance.now()
    systemMetrics.setState({ metrics })
  }
  const read = async () => {
    clearTimeout(timer)
    if (reading || !machineViewKey(shell.getState()) || document.hidden) return
    const own = {}
    reading = own
    const metrics = await quilfen.getSystemMetrics().catch(() => null)
    if (reading !== own) return
    reading = undefined
    show(metrics)
    timer = setTimeout(read, PAUSE_MS)
  }
  void read()
  document.addEventListener('visibilitychange', read)
  const stop = shell.subscribe(machineViewKey, () => {
    systemMetrics.setState({ metrics: null })
    reading = undefined
    void read()
  })
  return () => {
    stop()
    document.removeEventListener('visibilitychange', read)
    clearTimeout(timer)
  }
}

function isNearly(shown: SystemMetrics | null, now: SystemMetrics | null): boolean {
  if (!shown || !now) return shown === now
  const change = Math.max(
    Math.abs(now.cpuUsagePercent - shown.cpuUsagePercent),
    Math.abs(now.memoryUsagePercent - shown.memoryUsagePercent),
  )
  return change < SMALL_CHANGE_PERCENT
}
