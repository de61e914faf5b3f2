import { BrowserEditConflictError, readBrowserSessions } from '../../../../domain/browser/browser-session'
import type { SessionEdits, SessionSave } from '../../../../domain/browser/session-edits'
import { t } from '../../../../locales/i18n'
import { connectedServiceId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { refreshSnapshot } from '../../../model/state/snapshot'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { sessionEdits } from './browser-tabs'

/** The services that a save is on its way to. One that does not answer holds up no other. */
const saving = new Set<string>()

/** Saves the user's changes one after another, for as long as there are any. */
export async function saveBrowserSessions(): Promise<void> {
  const serviceId = connectedServiceId(shell.getState())
  if (serviceId === null || saving.has(serviceId)) return
  saving.add(serviceId)
  const edits = sessionEdits(serviceId)
  try {
    while (connectedServiceId(shell.getState()) === serviceId) {
      const id = edits.firstPending()
      if (id === undefined || !(await saveNext(edits, serviceId, id))) break
    }
  } finally {
    saving.delete(serviceId)
  }
}

/** False when there is nothing that can be saved now. */
async function saveNext(edits: SessionEdits, serviceId: string, pendingId: string): Promise<boolean> {
  let save: SessionSave | undefined
  try {
    save = edits.nextSave()
  } catch (failure) {
    edits.block(pendingId)
    tellFailure(failure)
    return true
  }
  if (!save) return false
  const { id, record, latest } = save
  // The text of a review can be long, and travels only when it has changed.
  const reviewStateJson = record.reviewStateJson === latest.reviewStateJson ? '' : record.reviewStateJson
  try {
    const snapshot = await quilfen.saveBrowserSession(
      serviceId,
      { ...record, reviewStateJson },
      latest.revision,
    )
    const answer = readBrowserSessions(snapshot.browserSessionsJson).find(session => session.id === id)
    if (answer) edits.receive({ ...answer, reviewStateJson: record.reviewStateJson })
    edits.saved(save, answer)
    if (connectedServiceId(shell.getState()) === serviceId) shell.setState({ snapshot })
  } catch (failure) {
    if (connectedServiceId(shell.getState()) !== serviceId) return false
    await refreshSnapshot().catch(() => {})
    // Somebody else was faster, or only the answer was lost. The next try goes on from there.
    if (edits.revisionOf(id) > latest.revision) return true
    edits.block(id)
    tellFailure(failure)
  }
  return true
}

function tellFailure(failure: unknown): void {
  const isConflict = failure instanceof BrowserEditConflictError
  showErrorToast(t('app.browser.syncFailed'), isConflict ? new Error(t('browser.session.conflict')) : failure)
}
