import type { SystemMetrics } from '../../../../domain/machines/system-records'
import { featureStore } from '../../../model/state/feature-store'
import { machineViewKey } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'

const PAUSE_MS = 5000

/** The load of the shown machine, null while it is not known. */
export const systemMetrics = featureStore<{ metrics: SystemMetrics | null }>(() => ({ metrics: null }))

/** Reads it again and again while the page is visible and connected, and never twice at once. */
export function keepSystemMetrics(): () => void {
  let isReading = false
  let timer: ReturnType<typeof setTimeout> | undefined

  const read = async () => {
    clearTimeout(timer)
    const machine = machineViewKey(shell.getState())
    if (isReading || !machine || document.hidden) return
    isReading = true
    const metrics = await quilfen.getSystemMetrics().catch(() => null)
    isReading = false
    if (machine !== machineViewKey(shell.getState())) return void read()
    systemMetrics.setState({ metrics })
    timer = setTimeout(read, PAUSE_MS)
  }
  void read()
  document.addEventListener('visibilitychange', read)
  const stop = shell.subscribe(machineViewKey, () => {
    systemMetrics.setState({ metrics: null })
    void read()
  })
  return () => {
    stop()
    document.removeEventListener('visibilitychange', read)
    clearTimeout(timer)
  }
}
