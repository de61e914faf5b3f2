import { errorMessage } from '../../../../domain/error-message'
import type { WorkflowDetail, WorkflowSaveResult } from '../../../../domain/workflows/workflow-records'
import { stillShown } from '../../../model/state/still-shown'
import { copiesJournal, setWorkingCopy, type WorkingCopy, workingCopyAt } from '../editor/working-copies'

/** The service's word for a definition that somebody else has saved in between. */
const CHANGED_MEANWHILE = /^STALE_REVISION: /

interface SavedDefinition {
  result: WorkflowSaveResult
  /** The workflow as it is now, if the service has taken the definition. */
  detail?: WorkflowDetail
}

/**
 * Saves an edited definition on the revision that the edit began with. When another has come since, the user is told,
 * and the next attempt is made in the knowledge of it. What is typed meanwhile stays.
 */
export async function saveDefinition(
  name: string,
  copy: WorkingCopy,
  place: string,
): Promise<SavedDefinition> {
  const isStillShown = stillShown('machine')
  // After a crash, an earlier text would seem to be newer than what was saved.
  copiesJournal.write()
  try {
    const result = await save(name, copy)
    if (!result.saved || !isStillShown()) return { result }
    const detail = await quilfen.workflow('get', { name })
    if (detail.source === copy.source) goOnFrom(detail, place)
    return { result, detail }
  } catch (failure) {
    if (isStillShown() && CHANGED_MEANWHILE.test(errorMessage(failure))) {
      const detail = await quilfen.workflow('get', { name })
      goOnFrom(detail, place, detail.source)
    }
    throw failure
  }
}

/** When somebody has deleted the workflow meanwhile, it begins anew with what the user has typed. */
async function save(name: string, { source, baseRevision }: WorkingCopy): Promise<WorkflowSaveResult> {
  const isStillShown = stillShown('machine')
  try {
    return await quilfen.workflow('save', { name, source, baseRevision })
  } catch (failure) {
    // The next machine does not have it either, and would get it, as if its user had written it there.
    if (!isStillShown()) throw failure
    const { workflows } = await quilfen.workflow('list')
    if (!isStillShown() || workflows.some(workflow => workflow.name === name)) throw failure
    return quilfen.workflow('save', { name, source, create: true })
  }
}

function goOnFrom({ revision }: WorkflowDetail, place: string, overtakenBy?: string): void {
  const copy = workingCopyAt(place)
  if (copy) setWorkingCopy(place, { ...copy, baseRevision: revision, overtakenBy })
  copiesJournal.write()
}
