/*
 * Starts the upkeep that documents need in the background, and returns one function that ends it
 * all. Requests from terminals wait for their turn and for the user to rest, and are dropped if
 * the machine or the workspace has gone by then.
 */
import { asOne } from '../../../domain/as-one'
import { InTurnByKey } from '../../../domain/in-turn'
import { findWorkspaceInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { subscribeServiceEvent } from '../../model/events/service-events'
import { userRests } from '../../model/selection/typing-pause'
import { machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { stillShown } from '../../model/state/still-shown'
import { followClosedWorkspaces } from './closed-workspaces'
import { openDocument } from './open-document'
import { keepRecoveryJournal } from './recovery-journal'
import { keepDocumentsRestored } from './restore-documents'

/** All that happens to documents without the user. */
export function keepDocuments(): () => void {
  return asOne(keepRecoveryJournal(), keepDocumentsRestored(), followClosedWorkspaces(), followOpenRequests())
}

/** Programs in terminals can ask for a file to be shown. Of several that have waited, each gets its tab. */
function followOpenRequests(): () => void {
  // `openDocument` gives up as soon as a later call begins, so requests that ran side by side
  // would cancel one another.
  const turns = new InTurnByKey()
  return subscribeServiceEvent(event => {
    if (event.kind !== 'fileOpenRequested') return
    const { path, workspaceId, paneId } = event
    // Taken when the request arrives, so that a switch of machine during the wait counts.
    const isOnSameMachine = stillShown('machine')
    void turns.run(machineId(shell.getState()), async () => {
      await userRests(paneId)
      if (isOnSameMachine() && findWorkspaceInSnapshot(shell.getState().snapshot, workspaceId))
        await openDocument(path, { workspaceId, askedFrom: paneId })
    })
  })
}
