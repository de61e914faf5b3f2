import type { BrowserSessionRecord } from '../../../../domain/browser/browser-session'
import { t } from '../../../../locales/i18n'
import { connectedServiceId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { refreshSnapshot } from '../../../model/state/snapshot'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { receiveBrowserReview, sessionEdits } from './browser-tabs'

/** The services whose reviews are being fetched. */
const fetching = new Set<string>()

/** Fetches the long reviews that the service's snapshots leave out, one after another: together they may be too many. */
export async function fetchReviews(serviceId: string): Promise<void> {
  if (fetching.has(serviceId)) return
  fetching.add(serviceId)
  const tried = new Set<string>()
  const keyOf = ({ id, reviewRevision }: BrowserSessionRecord) => `${id} ${reviewRevision}`
  try {
    while (connectedServiceId(shell.getState()) === serviceId) {
      const missing = sessionEdits(serviceId).withoutReview()
      const record = missing.find(each => !tried.has(keyOf(each)))
      if (!record) break
      tried.add(keyOf(record))
      await fetchReview(serviceId, record)
    }
  } finally {
    fetching.delete(serviceId)
  }
}

async function fetchReview(serviceId: string, record: BrowserSessionRecord): Promise<void> {
  const { id, reviewRevision } = record
  try {
    const text = await quilfen.getBrowserReview(serviceId, id, reviewRevision)
    receiveBrowserReview(serviceId, record, text)
  } catch (failure) {
    // Its next revision may be there before the snapshot that names it, and is fetched with that one.
    await refreshSnapshot().catch(() => {})
    if (connectedServiceId(shell.getState()) !== serviceId) return
    const latest = sessionEdits(serviceId).find(id)
    const isWanted = latest && !latest.closed && latest.reviewRevision === reviewRevision
    if (isWanted) showErrorToast(t('app.browser.syncFailed'), failure)
  }
}
