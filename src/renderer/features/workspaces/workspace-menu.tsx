/*
 * Shows a workspace's context menu where the pointer was, for as long as the slot holds a
 * workspace. Renaming opens its dialog directly, while changing the folder first asks the service
 * whether the present one is still there.
 */
import { useTranslator } from '../../kit/localization/use-translator'
import { ContextMenu } from '../../kit/popups/context-menu'
import { checkWorkspaceFolder } from './workspace-folder'
import { workspaceMenu, workspaceNameDialog } from './workspace-popups'

/**
 * Both are taken off their slots as plain functions, which works only while they do not depend on
 * `this`.
 */
export const openWorkspaceMenu = workspaceMenu.openAt
export const openWorkspaceRename = workspaceNameDialog.open

export function WorkspaceMenu() {
  const { t } = useTranslator()
  const menu = workspaceMenu.use()
  if (!menu) return null
  const { subject: workspace, x, y } = menu

  return (
    <ContextMenu
      x={x}
      y={y}
      label={t('app.workspaceMenu.label')}
      className="session-tab-menu workspace-menu"
      items={[
        { label: t('app.workspaceMenu.rename'), run: () => openWorkspaceRename(workspace) },
        { label: t('app.workspaceMenu.changeFolder'), run: () => checkWorkspaceFolder(workspace) },
      ]}
      onClose={workspaceMenu.close}
    />
  )
}
