import type { KeyboardEvent } from 'react'
import type { AppCommand } from '../../../../domain/shortcuts/command-registry'
import { isModifierKey } from '../../../../domain/shortcuts/command-stroke'
import { pressedStrokes } from '../../../kit/keys/pressed-strokes'
import { shortcutLabel } from '../../../kit/keys/shortcut-label'
import { useTranslator } from '../../../kit/localization/use-translator'
import { useKeybinding } from '../edit-preferences'
import { SettingsHeading } from '../rows/setting-rows'
import './shortcut-settings.css'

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
  const record = (press: KeyboardEvent) => {
    if (press.key === 'Escape') return
    press.preventDefault()
    press.stopPropagation()
    // A press that stands in for a stroke with Command is kept as that one, or two commands could share it unnoticed.
    if (!isModifierKey(press.key)) onChange(pressedStrokes(press).at(-1)!)
  }

  return (
    <label className="shortcut-field">
      {label}
      <input type="text" readOnly data-takes-every-key value={shortcutLabel(value)} onKeyDown={record} />
    </label>
  )
}
