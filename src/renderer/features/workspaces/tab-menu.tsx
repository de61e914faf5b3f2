import type { MouseEvent } from 'react'
import type { SessionTab } from '../../../domain/workspaces/snapshot'
import { useTranslator } from '../../kit/localization/use-translator'
import { ContextMenu } from '../../kit/popups/context-menu'
import { shell } from '../../model/state/shell-store'
import { closeSessionTabWithConfirm } from './close-terminals'
import { submitTabRename } from './rename'

export function openTabMenu(press: MouseEvent, tab: SessionTab): void {
  press.preventDefault()
  shell.setState({ contextMenu: { kind: 'session-tab', tab, x: press.clientX, y: press.clientY } })
}

interface TabMenuProps {
  tab: SessionTab
  x: number
  y: number
  onClose: () => void
}

export function TabMenu({ tab, x, y, onClose }: TabMenuProps) {
  const { t } = useTranslator()

  return (
    <ContextMenu
      x={x}
      y={y}
      label={t('app.tabMenu.label')}
      className="session-tab-menu"
      items={[
        {
          label: t('common.actions.rename'),
          run: () => shell.setState({ openDialog: { kind: 'tab-name', tab } }),
        },
        ...(tab.customName
          ? [{ label: t('app.tabMenu.useAutomaticName'), run: () => submitTabRename(tab, '') }]
          : []),
        {
          label: t('common.actions.close'),
          isDangerous: true,
          run: () => closeSessionTabWithConfirm(tab.id),
        },
      ]}
      onClose={onClose}
    />
  )
}
