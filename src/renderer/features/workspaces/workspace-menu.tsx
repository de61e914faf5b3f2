import type { MouseEvent } from 'react'
import type { Workspace } from '../../../domain/workspaces/snapshot'
import { useTranslator } from '../../kit/localization/use-translator'
import { ContextMenu } from '../../kit/popups/context-menu'
import { checkWorkspaceFolder } from './workspace-folder'
import { workspaceMenu, workspaceNameDialog } from './workspace-popups'

export function openWorkspaceMenu(press: MouseEvent, workspace: Workspace): void {
  press.preventDefault()
  workspaceMenu.open({ workspace, x: press.clientX, y: press.clientY })
}

export function openWorkspaceRename(workspace: Workspace): void {
  workspaceNameDialog.open(workspace)
}

export function WorkspaceMenu() {
  const { t } = useTranslator()
  const menu = workspaceMenu.use()
  if (!menu) return null
  const { workspace, x, y } = menu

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
