import { strokeLabel, withKeysInWords } from '../../../domain/shortcuts/stroke-label'
import { activeLocale } from '../../../locales/i18n'
import { IS_MAC } from './is-mac'

/** A stroke such as "Meta+D" as this computer's keyboard has it. */
export function shortcutLabel(stroke: string): string {
  return strokeLabel(stroke, { isMac: IS_MAC, language: activeLocale() })
}

/** The same where plain Control stands in for Command, as in dialogs and documents. */
export function controlShortcutLabel(stroke: string): string {
  return shortcutLabel(IS_MAC ? stroke : stroke.replace('Meta', 'Ctrl'))
}

/** A text about the pointer and Command, which each catalog names in its way. Plain Control stands in for it, too. */
export function withControlKey(text: string): string {
  return IS_MAC ? text : text.replace('Befehlstaste', 'Ctrl-Taste').replace(/⌘|Cmd|Command/, 'Ctrl')
}

/** A text of the catalogs, which name keys by a Mac's signs, as this computer's keyboard has them. */
export function withOwnKeys(text: string): string {
  return IS_MAC ? text : withKeysInWords(text, activeLocale())
}
