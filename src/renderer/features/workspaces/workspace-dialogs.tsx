import { automaticTabName } from '../../../domain/workspaces/tab-name'
import { RenameDialog } from '../../kit/dialogs/rename-dialog'
import { useTranslator } from '../../kit/localization/use-translator'
import { machineName } from '../../model/state/selectors'
import { shell, useShell } from '../../model/state/shell-store'
import { AgentRenameDialog } from '../agents/agent-rename-dialog'
import { submitNewWorkspace } from './new-workspace'
import { submitTabRename, submitWorkspaceRename } from './rename'
import { reassignWorkspaceFolder } from './workspace-folder'
import { WorkspaceFolderDialog } from './workspace-folder-dialog'

/** The dialogs that make and change workspaces and tabs. Each stays open until it has succeeded. */
export function WorkspaceDialogs() {
  const { t } = useTranslator()
  const machine = useShell(machineName)
  const dialog = useShell(({ openDialog }) => openDialog)
  // Another one may have been opened while an answer was on its way.
  const close = () =>
    shell.setState(({ openDialog }) => ({ openDialog: openDialog === dialog ? null : openDialog }))

  switch (dialog?.kind) {
    case undefined:
      return null
    case 'new-workspace':
      return (
        <WorkspaceFolderDialog
          machineName={machine}
          onCancel={close}
          onSubmit={async (name, folder) => {
            await submitNewWorkspace(name, folder)
            close()
          }}
        />
      )
    case 'workspace-folder': {
      const { workspace, initialPath } = dialog
      return (
        <WorkspaceFolderDialog
          machineName={machine}
          workspace={workspace}
          initialPath={initialPath}
          onCancel={close}
          onSubmit={async (_, folder) => {
            await reassignWorkspaceFolder(workspace, folder)
            close()
          }}
        />
      )
    }
    case 'workspace-name': {
      const { workspace } = dialog
      return (
        <RenameDialog
          title={t('app.workspaceMenu.rename')}
          label={t('app.workspaceMenu.nameLabel')}
          name={workspace.label}
          maxLength={120}
          hint={workspace.rootPath}
          onCancel={close}
          onSubmit={async name => (await submitWorkspaceRename(workspace, name)) && close()}
        />
      )
    }
    case 'tab-name': {
      const { tab } = dialog
      return (
        <RenameDialog
          title={t('app.tabMenu.renameTitle')}
          label={t('app.tabMenu.nameLabel')}
          name={tab.customName}
          maxLength={80}
          placeholder={automaticTabName(tab.panes[0]?.title, tab.workingDirectory)}
          submitEmpty={t('app.tabMenu.useAutomaticName')}
          onCancel={close}
          onSubmit={async name => (await submitTabRename(tab, name)) && close()}
        />
      )
    }
    case 'agent-name':
      return <AgentRenameDialog agent={dialog.agent} onClose={close} />
  }
}
