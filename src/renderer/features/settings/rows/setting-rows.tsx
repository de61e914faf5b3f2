import { type ReactNode, useState } from 'react'
import type { SettingId } from '../../../../domain/settings/settings-index'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { askToConfirm } from '../../../model/dialogs/ask-to-confirm'
import type { Edited } from '../edit-preferences'
import { showSettingsFailure } from '../settings-store'
import { useSettingLabel } from './setting-fields'
import './setting-rows.css'

/** Settings whose control stands at the right of their label. */

interface RowProps {
  id: SettingId
  description?: string
}

export function SettingRow({ id, description, children }: RowProps & { children: ReactNode }) {
  return (
    <div className="settings-row" data-setting-id={id}>
      <RowCopy label={useSettingLabel(id)} description={description} />
      {children}
    </div>
  )
}

interface SwitchRowProps extends RowProps, Edited<boolean> {
  /** What the switch is called, where the row's label does not tell. */
  name?: string
  disabled?: boolean
}

export function SwitchRow({ id, name, description, value, disabled, onChange }: SwitchRowProps) {
  const label = useSettingLabel(id)

  return (
    <label className="settings-row" data-setting-id={id} title={disabled ? description : undefined}>
      <RowCopy label={label} description={description} />
      <input
        type="checkbox"
        role="switch"
        aria-label={name ?? label}
        aria-checked={value}
        checked={value}
        disabled={disabled}
        onChange={({ target }) => onChange(target.checked)}
      />
    </label>
  )
}

interface ButtonRowProps extends RowProps {
  button: string
  /** What the button says while its action runs. */
  busyButton?: string
  /** For an action by which something is lost: what the user is asked first. */
  question?: string
  disabled?: boolean
  action: () => unknown
}

/** Acts at once, whatever becomes of the dialog's edits. A failure stands on the dialog's error line. */
export function ButtonRow({
  id,
  description,
  button,
  busyButton,
  question,
  disabled,
  action,
}: ButtonRowProps) {
  const { t } = useTranslator()
  const title = useSettingLabel(id)
  const [isBusy, setBusy] = useState(false)
  const act = async () => {
    if (question && !(await askToConfirm({ title, question, action: t('common.actions.ok') }))) return
    setBusy(true)
    try {
      await action()
    } catch (failure) {
      showSettingsFailure(failure)
    }
    setBusy(false)
  }

  return (
    <SettingRow id={id} description={description}>
      <button
        type="button"
        className={classNames('button', { 'danger-button': question !== undefined })}
        disabled={disabled || isBusy}
        onClick={act}
      >
        {(isBusy && busyButton) || button}
      </button>
    </SettingRow>
  )
}

export function RowCopy({ label, description }: { label: string; description?: string }) {
  return (
    <span className="settings-row-copy">
      {label}
      {description && <small>{description}</small>}
    </span>
  )
}

/** Stands above rows that belong together. With an id it is a setting that can be searched for. */
export function SettingsHeading(props: { id?: SettingId; title: string; description: string }) {
  return (
    <div className="settings-heading" data-setting-id={props.id}>
      <h3>{props.title}</h3>
      <small>{props.description}</small>
    </div>
  )
}
