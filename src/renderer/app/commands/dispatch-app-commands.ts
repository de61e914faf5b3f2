import { type AppCommand, REPEATED_COMMANDS } from '../../../domain/shortcuts/command-registry'
import { eventStroke, resolveCommand } from '../../../domain/shortcuts/command-stroke'
import { t } from '../../../locales/i18n'
import { frontBrowserTabId } from '../../features/browser/tabs/front-browser-tab'
import { isDocumentSaveShortcut } from '../../features/documents/save-key'
import { searchPalette } from '../../features/search/search-slot'
import { transcription } from '../../features/voice/transcription-store'
import { isLayerOpen } from '../../kit/dialogs/layers'
import { isEditableTarget } from '../../kit/keys/is-editable-target'
import { isInside } from '../../kit/keys/is-inside'
import { pressedStrokes } from '../../kit/keys/pressed-strokes'
import { returnKeyboard } from '../../model/selection/leaf-keyboard'
import { shell } from '../../model/state/shell-store'
import { showErrorToast } from '../../model/toasts/show-toast'
import { commandActions } from './command-actions'

/**
 * Runs the commands of keys, before any control of the page sees those, and the ones that the core sends: from its
 * menu and for keys that the page cannot see. None runs while something covers the page, but the one that closes
 * the search.
 */
export function dispatchAppCommands(): () => void {
  addEventListener('keydown', followKey, true)
  const unsubscribe = quilfen.onAppCommandRequested(async command => {
    if (mayRun(command)) await commandActions[command]()
    // The site in which a key was pressed has lost the keyboard with it. A dictation needs it until its end.
    if (transcription.getState().sessionState === 'idle') returnKeyboard()
  })
  return () => {
    removeEventListener('keydown', followKey, true)
    unsubscribe()
  }
}

export function runAppCommand(command: AppCommand): void {
  commandActions[command]()
}

function mayRun(command: AppCommand): boolean {
  return !isLayerOpen() || (command === 'unified-search' && searchPalette.current() !== null)
}

function followKey(press: KeyboardEvent): void {
  const isEditable = isEditableTarget(press.target)
  if (eventStroke(press) === 'Meta+Enter' && !isEditable && !isLayerOpen()) {
    press.preventDefault()
    if (!press.repeat) toggleFullScreen()
    return
  }
  const command = resolveCommand(pressedStrokes(press), shell.getState().preferences.keybindings)
  const takesText = isEditable || isInside(press, '.terminal-native-input')
  const isTyping = takesText && !press.metaKey && !press.ctrlKey && !press.altKey
  if (!command || !mayRun(command)) return
  if (isTyping || press.defaultPrevented || isDocumentSaveShortcut(press)) return
  if (command === 'refresh-document' && reloadsItself(press)) return
  press.preventDefault()
  if (!press.repeat || REPEATED_COMMANDS.has(command)) runAppCommand(command)
}

/** The files' own key, and that of a browser page, which tells a fresh load by Shift. */
function reloadsItself(press: KeyboardEvent): boolean {
  const { code, metaKey, ctrlKey } = press
  const isPageKey = code === 'KeyR' && (metaKey || ctrlKey) && frontBrowserTabId(shell.getState()) !== null
  return isPageKey || isInside(press, '.file-explorer')
}

function toggleFullScreen(): void {
  quilfen.toggleFullScreen().catch(failure => showErrorToast(t('app.errors.toggleFullScreen'), failure))
}
