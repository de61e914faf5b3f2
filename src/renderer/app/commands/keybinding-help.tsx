/*
 * Renders the shortcut list as a modal dialog with rows from two sources: the command list, each
 * command's keys looked up in the preferences, and one fixed row for Ctrl+Tab, which no preference
 * changes. Whether it is open is kept in `keybindingHelp`, so other code can open it.
 */
import { Dialog } from '../../kit/dialogs/dialog'
import { shortcutLabel } from '../../kit/keys/shortcut-label'
import { useTranslator } from '../../kit/localization/use-translator'
import { useShell } from '../../model/state/shell-store'
import { appCommandList } from './app-command-list'
import { keybindingHelp } from './command-dialogs'
import './keybinding-help.css'

/** Lists the commands with their shortcuts. */
export function KeybindingHelp() {
  const { t } = useTranslator()
  const isOpen = keybindingHelp.use()
  // Selected from the store, so an open list follows a changed shortcut.
  const keybindings = useShell(({ preferences }) => preferences.keybindings)
  // Stands below the hooks, since React needs the same hooks to run whether the dialog is open or
  // closed.
  if (!isOpen) return null

  // There is nothing to save, so submitting and dismissing both just close.
  const { close } = keybindingHelp

  return (
    <Dialog
      title={t('app.keybindingHelp.title')}
      onSubmit={close}
      onClose={close}
      closesOnOutsidePress
      footer={
        <button type="submit" className="primary-button">
          {t('common.actions.close')}
        </button>
      }
    >
      <dl className="keybinding-help">
        {appCommandList().map(({ command, label }) => (
          <div key={command}>
            <dt>
              <kbd>{shortcutLabel(keybindings[command])}</kbd>
            </dt>
            <dd>{label}</dd>
          </div>
        ))}
        <div>
          <dt>
            <kbd>{shortcutLabel('Ctrl+Tab')}</kbd>
          </dt>
          <dd>{t('app.keybindingHelp.leaveByTab')}</dd>
        </div>
      </dl>
    </Dialog>
  )
}
