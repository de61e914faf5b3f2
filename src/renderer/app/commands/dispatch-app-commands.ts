import type { AppCommand } from '../../../domain/shortcuts/command-registry'
import { eventStroke, resolveCommand } from '../../../domain/shortcuts/command-stroke'
import { t } from '../../../locales/i18n'
import { isDialogOpen } from '../dialogs/open-in-order'
import { isEditableTarget } from '../shortcuts/is-editable-target'
import { shell } from '../state/shell-store'
import { showErrorToast } from '../toasts/show-toast'
import { commandActions } from './command-actions'

/**
 * Runs the commands of keys, before any control of the page sees those, and the ones that the core sends: from its
 * menu and for keys that the page cannot see.
 */
export function dispatchAppCommands(): () => void {
  addEventListener('keydown', followKey, true)
  const unsubscribe = quilfen.onAppCommandRequested(command => {
    if (mayRun(command)) runAppCommand(command)
  })
  return () => {
    removeEventListener('keydown', followKey, true)
    unsubscribe()
  }
}

export function runAppCommand(command: AppCommand): void {
  commandActions[command]?.()
}

function followKey(press: KeyboardEvent): void {
  const target = press.target as Element | null
  const isEditable = isEditableTarget(target)
  if (eventStroke(press) === 'Meta+Enter' && !isEditable && !target?.closest('dialog') && !isBusy()) {
    press.preventDefault()
    toggleFullScreen()
    return
  }
  const command = resolveCommand(press, shell.getState().preferences.keybindings)
  const isTyping = isEditable && !press.metaKey && !press.ctrlKey && !press.altKey
  if (!command || !commandActions[command] || isTyping || press.defaultPrevented || !mayRun(command)) return
  press.preventDefault()
  runAppCommand(command)
}

function mayRun(command: AppCommand): boolean {
  return !isBusy() && !(CLOSING.includes(command) && isDialogOpen())
}

/** They would close something behind the dialog. */
const CLOSING: readonly AppCommand[] = ['close-view', 'close-pane', 'close-tab']

/** Something is in front that no command may reach past. */
function isBusy(): boolean {
  const { serviceUpdateInProgress, quickPicker, languageOnboarding } = shell.getState()
  return serviceUpdateInProgress !== null || quickPicker !== null || languageOnboarding?.pending === true
}

function toggleFullScreen(): void {
  quilfen.toggleFullScreen().catch(failure => showErrorToast(t('app.errors.toggleFullScreen'), failure))
}
