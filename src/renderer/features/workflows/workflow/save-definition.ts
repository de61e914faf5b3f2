import { errorMessage } from '../../../../domain/error-message'
import type { WorkflowSaveResult } from '../../../../domain/workflows/workflow-records'
import { setWorkingCopy, type WorkingCopy, workingCopyAt } from '../editor/working-copies'

/** The service's word for a definition that somebody else has saved in between. */
const CHANGED_MEANWHILE = /^STALE_REVISION: /

/**
 * Saves an edited definition on the revision that the edit began with. When another has come since, the user is told,
 * and the next attempt is made in the knowledge of it. What is typed meanwhile stays.
 */
export async function saveDefinition(
  name: string,
  copy: WorkingCopy,
  place: string,
): Promise<WorkflowSaveResult> {
  try {
    const result = await quilfen.workflow('save', { name, ...copy })
    if (!result.saved) return result
    if (workingCopyAt(place)?.source === copy.source) setWorkingCopy(place, undefined)
    else await goOnFrom(name, place, source => source === copy.source)
    return result
  } catch (failure) {
    if (CHANGED_MEANWHILE.test(errorMessage(failure))) await goOnFrom(name, place, () => true)
    throw failure
  }
}

async function goOnFrom(name: string, place: string, isKnown: (source: string) => boolean): Promise<void> {
  const { source, revision } = await quilfen.workflow('get', { name })
  const copy = workingCopyAt(place)
  if (copy && isKnown(source)) setWorkingCopy(place, { ...copy, baseRevision: revision })
}
