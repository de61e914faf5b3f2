import { errorMessage } from '../../../../domain/error-message'
import type { WorkflowDetail, WorkflowSaveResult } from '../../../../domain/workflows/workflow-records'
import { setWorkingCopy, type WorkingCopy, workingCopyAt } from '../editor/working-copies'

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
  try {
    const { source, baseRevision } = copy
    const result = await quilfen.workflow('save', { name, source, baseRevision })
    if (!result.saved) return { result }
    const detail = await quilfen.workflow('get', { name })
    if (detail.source === copy.source) goOnFrom(detail, place)
    return { result, detail }
  } catch (failure) {
    if (CHANGED_MEANWHILE.test(errorMessage(failure))) {
      const detail = await quilfen.workflow('get', { name })
      goOnFrom(detail, place, detail.source)
    }
    throw failure
  }
}

function goOnFrom({ revision }: WorkflowDetail, place: string, overtakenBy?: string): void {
  const copy = workingCopyAt(place)
  if (copy) setWorkingCopy(place, { ...copy, baseRevision: revision, overtakenBy })
}
