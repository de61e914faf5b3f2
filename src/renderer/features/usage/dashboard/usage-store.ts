import { shownErrorMessage } from '../../../../domain/error-message'
import { isUsageHistoryPending } from '../../../../domain/usage/usage-quota'
import type { UsageRangeDays, UsageRefresh, UsageSnapshot } from '../../../../domain/usage/usage-records'
import { featureStore } from '../../../model/state/feature-store'

const USAGE_PENDING_RETRY_MS = 3000
/** Three minutes. After that only the user asks again. */
const USAGE_PENDING_MAX_RETRIES = 60

interface UsageState {
  snapshot: UsageSnapshot | null
  /** Stands for the load that is under way. */
  loading: symbol | null
  /** Of the latest load. */
  error: string | null
}

export const usageStore = featureStore<UsageState>(() => ({ snapshot: null, loading: null, error: null }))

let retries = 0
let retryTimer: ReturnType<typeof setTimeout> | undefined

/** What is shown stays until there is an answer, and only that of the newest load counts. */
export async function loadUsage(rangeDays: UsageRangeDays, refresh: UsageRefresh = 'cached'): Promise<void> {
  clearTimeout(retryTimer)
  const loading = Symbol('loading')
  usageStore.setState({ loading, error: null })
  const outcome = await quilfen.getUsageSnapshot(rangeDays, refresh).then(
    snapshot => (snapshot ? { snapshot } : {}),
    error => ({ error: shownErrorMessage(error) }),
  )
  if (usageStore.getState().loading !== loading) return
  usageStore.setState({ ...outcome, loading: null })
  if (!isUsageHistoryPending(usageStore.getState().snapshot)) retries = 0
  else if (retries < USAGE_PENDING_MAX_RETRIES) {
    retryTimer = setTimeout(() => {
      retries++
      void loadUsage(rangeDays)
    }, USAGE_PENDING_RETRY_MS)
  }
}

/** When nobody looks any more. Answers on their way are for nobody. */
export function forgetUsage(): void {
  clearTimeout(retryTimer)
  retries = 0
  usageStore.setState(usageStore.getInitialState(), true)
}
