/*
 * Draws the context menu of a session tab from the tabMenu popup, whose subject is the tab it was
 * opened on. Renaming goes on in a dialog, closing goes through a confirmation, and the automatic
 * name is offered only for a tab with a custom one.
 */
import { useTranslator } from '../../kit/localization/use-translator'
import { ContextMenu } from '../../kit/popups/context-menu'
import { closeSessionTabWithConfirm } from './close-terminals'
import { submitTabRename } from './rename'
import { tabMenu, tabNameDialog } from './workspace-popups'

export const openTabMenu = tabMenu.openAt

export function TabMenu() {
  const { t } = useTranslator()
  const menu = tabMenu.use()
  if (!menu) return null
  const { subject: tab, x, y } = menu

  return (
    <ContextMenu
      x={x}
      y={y}
      label={t('app.tabMenu.label')}
      className="session-tab-menu"
      items={[
        {
          label: t('common.actions.rename'),
          // Hands the tab on as the dialog's subject, so it does not depend on this menu staying
          // open.
          run: () => tabNameDialog.open(tab),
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
      onClose={tabMenu.close}
    />
  )
}
