import { shallow } from 'zustand/vanilla/shallow'
import type { BrowserTabView } from '../../../domain/browser/browser-tab'
import { joinDocuments, withoutRunningWork } from '../../../domain/files/open-documents'
import { isScopeOfMachine, viewScopeKey } from '../../../domain/workspaces/view-scope'
import { isScopeClosed, isSnapshotCurrent, machineId, viewScope } from '../../model/state/selectors'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { openBrowserTabs } from '../browser/tabs/browser-tabs'
import { documentAt, documents, documentsIn, removeDocument, setDocuments } from './documents-store'
import { discardDocuments } from './recovery-journal'

const scopesGivenUp = new Set<string>()

/** For closing a workspace when the user has agreed to lose its unsaved text. */
export async function discardDocumentsAfter(scope: string, close: () => Promise<void>): Promise<void> {
  scopesGivenUp.add(scope)
  try {
    // What a crash has left there is this window's until then: another one would bring it back.
    await quilfen.takeDocumentRecoveries(scope, [])
    await close()
    await discardDocuments(scope)
  } finally {
    scopesGivenUp.delete(scope)
  }
}

/** For a server that the user has given up with all that is unsaved there. */
export function dropDocumentsOfMachine(machine: string): void {
  for (const scope of documents.getState().documentsByScope.keys()) {
    if (isScopeOfMachine(scope, machine)) setDocuments(scope, [])
  }
}

/** Whether nothing leads to a scope of the shown machine any more, though nobody has given up its unsaved text. */
export function isScopeLost(state: ShellState, scope: string): boolean {
  if (scope === viewScope(state) || scopesGivenUp.has(scope)) return false
  const isOfTemporaryTabs = scope === viewScopeKey(machineId(state), null)
  return isOfTemporaryTabs
    ? isSnapshotCurrent(state) && !hasTemporaryTabs(state)
    : isScopeClosed(state, scope)
}

/** Without any, the rail does not lead to them. */
function hasTemporaryTabs(state: ShellState): boolean {
  const isTemporary = ({ workspaceId }: BrowserTabView) => workspaceId === null
  return state.snapshot?.temporaryTabs.length !== 0 || openBrowserTabs(state).some(isTemporary)
}

/**
 * Whoever closes a workspace elsewhere, or the last temporary tab, does not think of text that is unsaved there. It moves
 * to the shown workspace.
 */
export function followClosedWorkspaces(): () => void {
  return shell.subscribe(
    state => [isSnapshotCurrent(state), state.snapshot, viewScope(state), hasTemporaryTabs(state)],
    () => {
      const state = shell.getState()
      if (isScopeClosed(state, viewScope(state))) return
      for (const scope of documents.getState().documentsByScope.keys()) {
        if (isScopeLost(state, scope)) moveUnsavedDocuments(scope, viewScope(state))
      }
    },
    { equalityFn: shallow },
  )
}

function moveUnsavedDocuments(from: string, to: string): void {
  for (const document of documentsIn(from)) {
    const path = document.file.logicalPath
    // Of two unsaved texts of one file, this one waits for another workspace.
    if (document.dirty && documentAt({ scope: to, path })?.dirty) continue
    if (document.dirty) setDocuments(to, joinDocuments(documentsIn(to), [withoutRunningWork(document)]))
    removeDocument({ scope: from, path })
  }
}
