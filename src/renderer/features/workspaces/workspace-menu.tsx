import type { MouseEvent } from 'react'
import type { Workspace } from '../../../domain/workspaces/snapshot'
import { useTranslator } from '../../kit/localization/use-translator'
import { ContextMenu } from '../../kit/popups/context-menu'
import { shell } from '../../model/state/shell-store'
import { checkWorkspaceFolder } from './workspace-folder'

export function openWorkspaceMenu(press: MouseEvent, workspace: Workspace): void {
  press.preventDefault()
  shell.setState({ contextMenu: { kind: 'workspace', workspace, x: press.clientX, y: press.clientY } })
}

export function openWorkspaceRename(workspace: Workspace): void {
  shell.setState({ openDialog: { kind: 'workspace-name', workspace } })
}

interface WorkspaceMenuProps {
  workspace: Workspace
  x: number
  y: number
  onClose: () => void
}

export function WorkspaceMenu({ workspace, x, y, onClose }: WorkspaceMenuProps) {
  const { t } = useTranslator()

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
      onClose={onClose}
    />
  )
}
