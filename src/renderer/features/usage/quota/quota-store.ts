import { shownErrorMessage } from '../../../../domain/error-message'
import type { UsageRefresh, UsageSnapshot } from '../../../../domain/usage/usage-records'
import { featureStore } from '../../../model/state/feature-store'
import { connectedServiceId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'

const QUOTA_RANGE_DAYS = 30
const QUOTA_POLL_INTERVAL_MS = 60_000
const QUOTA_FOCUS_REFRESH_MS = 15_000

interface QuotaState {
  /** Null without a machine. Everything else is what its service has told. */
  serviceId: string | null
  snapshot: UsageSnapshot | null
  /** Stands for the read that is under way. */
  reading: symbol | null
  /** When the latest read began. */
  readAt: number | null
  /** Of the latest read. */
  error: string | null
  /** The moment for which the limits are shown. */
  now: number
}

export const quotaStore = featureStore<QuotaState>(() => ({
  serviceId: null,
  snapshot: null,
  reading: null,
  readAt: null,
  error: null,
  now: Date.now(),
}))

/** Reads the limits of the connected machine's agents. What is known stays until there is an answer. */
export async function readQuota(refresh: UsageRefresh = 'cached'): Promise<void> {
  const serviceId = connectedServiceId(shell.getState())
  if (serviceId !== quotaStore.getState().serviceId) {
    quotaStore.setState({ ...quotaStore.getInitialState(), serviceId })
  }
  if (serviceId === null) return

  const reading = Symbol('reading')
  quotaStore.setState({ reading, readAt: Date.now() })
  const finish = (outcome: Partial<QuotaState>) => {
    if (quotaStore.getState().reading !== reading) return
    quotaStore.setState({ ...outcome, reading: null, now: Date.now() })
  }
  try {
    const snapshot = await quilfen.getUsageSnapshot(QUOTA_RANGE_DAYS, refresh)
    finish(snapshot ? { snapshot, error: null } : {})
  } catch (error) {
    finish({ error: shownErrorMessage(error) })
  }
}

/** Reads again while somebody can see it. Returns how to stop. */
export function keepQuotaFresh(): () => void {
  const readWhenSeen = () => {
    if (document.visibilityState === 'visible') void readQuota()
  }
  const readWhenDue = () => {
    if (quotaRefreshDue(quotaStore.getState().readAt)) readWhenSeen()
  }
  const timer = setInterval(readWhenSeen, QUOTA_POLL_INTERVAL_MS)
  window.addEventListener('focus', readWhenDue)
  document.addEventListener('visibilitychange', readWhenDue)
  return () => {
    clearInterval(timer)
    window.removeEventListener('focus', readWhenDue)
    document.removeEventListener('visibilitychange', readWhenDue)
  }
}

function quotaRefreshDue(readAt: number | null): boolean {
  return readAt === null || Date.now() - readAt >= QUOTA_FOCUS_REFRESH_MS
}
