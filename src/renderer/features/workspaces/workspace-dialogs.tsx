/*
 * Ties four popup slots to the dialogs drawn for them. Each component reads its own slot and draws
 * nothing while that slot is empty, so all four can stay mounted side by side. A submit awaits the
 * work first and then closes the slot with the value the dialog was opened for, while cancelling
 * closes it outright.
 */
import { automaticTabName } from '../../../domain/workspaces/tab-name'
import { RenameDialog } from '../../kit/dialogs/rename-dialog'
import { useTranslator } from '../../kit/localization/use-translator'
import { useMachineName } from '../../model/state/use-machine-name'
import { submitNewWorkspace } from './new-workspace'
import { submitTabRename, submitWorkspaceRename } from './rename'
import { reassignWorkspaceFolder } from './workspace-folder'
import { WorkspaceFolderDialog } from './workspace-folder-dialog'
import {
  changeFolderDialog,
  newWorkspaceDialog,
  tabNameDialog,
  workspaceNameDialog,
} from './workspace-popups'

/** The dialogs that make and change workspaces and tabs. Each stays open until it has succeeded. */
export function WorkspaceDialogs() {
  return (
    <>
      <TabName />
      <WorkspaceName />
      <ChangeFolder />
      <NewWorkspace />
    </>
  )
}

/**
 * A falsy result of the rename stops at the `&&`, which leaves the dialog open. The placeholder is
 * built from the first pane's title and folder; an empty folder falls back to the tab's working
 * directory.
 */
function TabName() {
  const { t } = useTranslator()
  const tab = tabNameDialog.use()
  if (!tab) return null

  return (
    <RenameDialog
      title={t('app.tabMenu.renameTitle')}
      label={t('app.tabMenu.nameLabel')}
      name={tab.customName}
      maxLength={80}
      placeholder={automaticTabName(tab.panes[0]?.title, tab.panes[0]?.cwd || tab.workingDirectory)}
      submitEmpty={t('app.tabMenu.useAutomaticName')}
      onCancel={tabNameDialog.close}
      onSubmit={async name => (await submitTabRename(tab, name)) && tabNameDialog.closeFor(tab)}
    />
  )
}

function WorkspaceName() {
  const { t } = useTranslator()
  const workspace = workspaceNameDialog.use()
  if (!workspace) return null

  return (
    <RenameDialog
      title={t('app.workspaceMenu.rename')}
      label={t('app.workspaceMenu.nameLabel')}
      name={workspace.label}
      maxLength={120}
      hint={workspace.rootPath}
      onCancel={workspaceNameDialog.close}
      onSubmit={async name =>
        (await submitWorkspaceRename(workspace, name)) && workspaceNameDialog.closeFor(workspace)
      }
    />
  )
}

function ChangeFolder() {
  const machine = useMachineName()
  const change = changeFolderDialog.use()
  if (!change) return null

  return (
    <WorkspaceFolderDialog
      {...change}
      machineName={machine}
      onCancel={changeFolderDialog.close}
      onSubmit={async (_, folder) => {
        // A rejection skips the closing below and travels on to the folder step, which shows it.
        // The name is ignored, because the workspace keeps its own.
        await reassignWorkspaceFolder(change.workspace, folder)
        changeFolderDialog.closeFor(change)
      }}
    />
  )
}

function NewWorkspace() {
  const machine = useMachineName()
  const opening = newWorkspaceDialog.use()
  // Nothing is read from this value. It only tells `closeFor` which opening has been dealt with.
  if (!opening) return null

  return (
    <WorkspaceFolderDialog
      machineName={machine}
      onCancel={newWorkspaceDialog.close}
      onSubmit={async (name, folder) => {
        await submitNewWorkspace(name, folder)
        newWorkspaceDialog.closeFor(opening)
      }}
    />
  )
}
