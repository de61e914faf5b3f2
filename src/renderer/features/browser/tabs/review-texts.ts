import type { BrowserSessionRecord } from '../../../../domain/browser/browser-session'
import { t } from '../../../../locales/i18n'
import { connectedServiceId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { refreshSnapshot } from '../../../model/state/snapshot'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { sessionEdits } from './browser-tabs'

/** Long review documents come on their own, once for each of their revisions. Of each tab, the last one is kept. */
const texts = new Map<string, { reviewRevision: number; text: string }>()
const fetching = new Set<string>()

export function knownReview(serviceId: string, record: BrowserSessionRecord): string | undefined {
  const known = texts.get(`${serviceId} ${record.id}`)
  return known?.reviewRevision === record.reviewRevision ? known.text : undefined
}

export function rememberReview(serviceId: string, record: BrowserSessionRecord, text: string): void {
  const { id, reviewRevision } = record
  if (text !== '') texts.set(`${serviceId} ${id}`, { reviewRevision, text })
}

/** Fetches what the last snapshot has left out. `arrived` is called when there is something new. */
export async function fetchReviews(serviceId: string, arrived: () => void): Promise<void> {
  const missing = sessionEdits(serviceId).withoutReview()
  await Promise.all(missing.map(record => fetchReview(serviceId, record, arrived)))
}

async function fetchReview(
  serviceId: string,
  record: BrowserSessionRecord,
  arrived: () => void,
): Promise<void> {
  const key = `${serviceId} ${record.id} ${record.reviewRevision}`
  if (fetching.has(key)) return
  fetching.add(key)
  try {
    rememberReview(
      serviceId,
      record,
      await quilfen.getBrowserReview(serviceId, record.id, record.reviewRevision),
    )
    arrived()
  } catch (failure) {
    // Its next revision may be there before the snapshot that names it, and is fetched with that one.
    await refreshSnapshot().catch(() => {})
    if (connectedServiceId(shell.getState()) !== serviceId) return
    const latest = sessionEdits(serviceId).find(record.id)
    const isWanted = latest && !latest.closed && latest.reviewRevision === record.reviewRevision
    if (isWanted) showErrorToast(t('app.browser.syncFailed'), failure)
  } finally {
    fetching.delete(key)
  }
}
