import { asOne } from '../../../domain/as-one'
import { InTurn } from '../../../domain/in-turn'
import { findWorkspaceInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { subscribeServiceEvent } from '../../model/events/service-events'
import { typingPaused } from '../../model/selection/typing-pause'
import { shell } from '../../model/state/shell-store'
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
  const turns = new InTurn()
  return subscribeServiceEvent(event => {
    if (event.kind !== 'fileOpenRequested') return
    const { path, workspaceId, paneId } = event
    void turns.run(async () => {
      await typingPaused(paneId)
      if (findWorkspaceInSnapshot(shell.getState().snapshot, workspaceId))
        await openDocument(path, { workspaceId })
    })
  })
}
