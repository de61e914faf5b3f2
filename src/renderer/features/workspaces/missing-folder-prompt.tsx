/*
 * Shows the recovery dialog while the shell store has a workspace whose folder is missing and the
 * prompt for it is open, and passes each answer on to the function that carries it out.
 */
import { hideRecoveryPrompt, missingFolderWorkspace } from '../../model/folders/missing-folder'
import { useShell } from '../../model/state/shell-store'
import { closeWorkspaceWithConfirm } from './close-workspace'
import { checkWorkspaceFolder } from './workspace-folder'
import { WorkspaceFolderRecoveryDialog } from './workspace-folder-recovery-dialog'

/** Asks about the selected workspace's folder when it is gone. */
export function MissingFolderPrompt() {
  const workspace = useShell(missingFolderWorkspace)
  const isOpen = useShell(({ missingFolder }) => missingFolder?.isPromptOpen === true)
  // Stands below both hooks, since React needs them called in the same order on each drawing.
  if (!workspace || !isOpen) return null

  return (
    <WorkspaceFolderRecoveryDialog
      workspace={workspace}
      onReassign={() => checkWorkspaceFolder(workspace)}
      onDelete={() => closeWorkspaceWithConfirm(workspace)}
      onCancel={hideRecoveryPrompt}
    />
  )
}
