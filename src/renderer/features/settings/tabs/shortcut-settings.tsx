import { type KeyboardEvent, useState } from 'react'
import type { AppCommand } from '../../../../domain/shortcuts/command-registry'
import { eventStroke, isModifierKey } from '../../../../domain/shortcuts/command-stroke'
import { pressedStrokes } from '../../../kit/keys/pressed-strokes'
import { shortcutLabel } from '../../../kit/keys/shortcut-label'
import { useTranslator } from '../../../kit/localization/use-translator'
import { useKeybinding } from '../edit-preferences'
import { SettingsHeading } from '../rows/setting-rows'
import './shortcut-settings.css'

/** They lead on and save, so that no field traps the keyboard. Only right after a click are they recorded. */
const FORM_STROKES = ['Tab', 'Shift+Tab', 'Enter']

/** They change what other keys type, and begin no stroke. */
const TYPING_KEYS = ['AltGraph', 'CapsLock', 'NumLock', 'ScrollLock']

interface LabelledCommand {
  command: AppCommand
  label: string
}

export function ShortcutSettings({ listCommands }: { listCommands: () => LabelledCommand[] }) {
  const { t } = useTranslator()

  return (
    <>
      <SettingsHeading
        id="shortcuts.keybindings"
        title={t('settings.rows.shortcuts.keybindings.label')}
        description={t('settings.shortcuts.instructions')}
      />
      {listCommands().map(entry => (
        <ShortcutField key={entry.command} {...entry} />
      ))}
    </>
  )
}

function ShortcutField({ command, label }: LabelledCommand) {
  const { value, onChange } = useKeybinding(command)
  const [isJustClicked, setJustClicked] = useState(false)
  const record = (press: KeyboardEvent) => {
    if (press.key === 'Escape' || isModifierKey(press.key) || TYPING_KEYS.includes(press.key)) return
    if (!isJustClicked && FORM_STROKES.includes(eventStroke(press))) return
    press.preventDefault()
    press.stopPropagation()
    setJustClicked(false)
    // A press that stands in for a stroke with Command is kept as that one, or two commands could share it unnoticed.
    onChange(pressedStrokes(press).at(-1)!)
  }

  return (
    <label className="shortcut-field">
      {label}
      <input
        type="text"
        readOnly
        value={shortcutLabel(value)}
        onClick={() => setJustClicked(true)}
        onBlur={() => setJustClicked(false)}
        onKeyDown={record}
      />
    </label>
  )
}
