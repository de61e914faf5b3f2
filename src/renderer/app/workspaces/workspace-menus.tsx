/*
 * Opens and draws the right-click menus of session tabs and workspaces. The open functions put the
 * clicked object and the pointer's position into the store's single `contextMenu` field, and
 * `WorkspaceMenus` draws whichever kind stands there. Since both kinds share that field, opening
 * one replaces the other. An entry either acts directly or sets `openDialog` for a dialog to take
 * over.
 */
import type { MouseEvent } from 'react'
import type { SessionTab, Workspace } from '../../../domain/workspaces/snapshot'
import { useTranslator } from '../../localization/use-translator'
import { ContextMenu } from '../popups/context-menu'
import type { OpenDialog } from '../state/shell-state'
import { shell, useShell } from '../state/shell-store'
import { closeSessionTabWithConfirm } from './close-terminals'
import { submitTabRename } from './rename'
import { checkWorkspaceFolder } from './workspace-folder'

export function openTabMenu(press: MouseEvent, tab: SessionTab): void {
  // Keeps the platform's own context menu from appearing as well.
  press.preventDefault()
  shell.setState({ contextMenu: { kind: 'session-tab', tab, x: press.clientX, y: press.clientY } })
}

export function openWorkspaceMenu(press: MouseEvent, workspace: Workspace): void {
  press.preventDefault()
  shell.setState({ contextMenu: { kind: 'workspace', workspace, x: press.clientX, y: press.clientY } })
}

/** The menus of what was right-clicked. */
export function WorkspaceMenus() {
  const { t } = useTranslator()
  const target = useShell(({ contextMenu }) => contextMenu)
  const close = () => shell.setState({ contextMenu: null })
  const open = (openDialog: OpenDialog) => shell.setState({ openDialog })

  // Without a menu the target is null, and its kind reads as undefined, which is the first case.
  switch (target?.kind) {
    case undefined:
      return null
    case 'session-tab': {
      const { tab } = target
      // Submits an empty name, and is offered only while the tab has a custom one to give up.
      const automaticName = {
        label: t('app.tabMenu.useAutomaticName'),
        run: () => void submitTabRename(tab, ''),
      }
      return (
        <ContextMenu
          pointer={target}
          label={t('app.tabMenu.label')}
          className="session-tab-menu"
          items={[
            { label: t('common.actions.rename'), run: () => open({ kind: 'tab-name', tab }) },
            ...(tab.customName ? [automaticName] : []),
            {
              label: t('common.actions.close'),
              isDanger: true,
              // Passes only the id, as closing goes through the function that can ask for
              // confirmation first.
              run: () => void closeSessionTabWithConfirm(tab.id),
            },
          ]}
          onClose={close}
        />
      )
    }
    case 'workspace': {
      // This is the workspace as it was when clicked. Changing the folder uses only its id and
      // looks the workspace up again, whereas the rename dialog receives this very object.
      const { workspace } = target
      return (
        <ContextMenu
          pointer={target}
          label={t('app.workspaceMenu.label')}
          className="session-tab-menu workspace-menu"
          items={[
            { label: t('app.workspaceMenu.rename'), run: () => open({ kind: 'workspace-name', workspace }) },
            { label: t('app.workspaceMenu.changeFolder'), run: () => void checkWorkspaceFolder(workspace) },
          ]}
          onClose={close}
        />
      )
    }
  }
}
