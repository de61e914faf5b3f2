/*
 * Fields for the settings dialog that share one shape: the label is looked up from the setting's
 * id, and the same id is put on the element as data-setting-id, by which highlightSetting finds
 * it. Value and onChange follow Edited, so the result of usePreference can be spread straight into
 * a choice or slider. InputField differs in passing on the native input's own props.
 */
import { type ComponentProps, type ReactNode, useId } from 'react'
import type { SettingId } from '../../../../domain/settings/settings-index'
import { useTranslator } from '../../../kit/localization/use-translator'
import { AppSelect } from '../../../kit/popups/app-select'
import type { Edited } from '../edit-preferences'
import './setting-rows.css'

/** Settings whose control stands below their label. */

export interface Choice<Value> {
  value: Value
  label: string
}

/** Fields side by side. */
export function SettingsLine({ children }: { children: ReactNode }) {
  return <div className="settings-line">{children}</div>
}

interface ChoiceFieldProps<Value> extends Edited<Value> {
  id: SettingId
  /**
   * NoInfer makes the value decide the type, so an option that does not fit it is a type error
   * instead of widening the type.
   */
  options: readonly Choice<NoInfer<Value>>[]
  hint?: string
  disabled?: boolean
}

export function ChoiceField<Value extends string | number>(props: ChoiceFieldProps<Value>) {
  const { id, options, hint, disabled, value, onChange } = props
  const label = useSettingLabel(id)

  return (
    <div className="field" data-setting-id={id}>
      <span>{label}</span>
      <AppSelect ariaLabel={label} options={options} value={value} onChange={onChange} disabled={disabled} />
      {hint && <small>{hint}</small>}
    </div>
  )
}

/** Moves along the options themselves: steps that are added up would give numbers that are none of them. */
export function SliderField({ id, options, value, onChange }: ChoiceFieldProps<number>) {
  const sliderId = useId()
  // The range input works on positions, not values. With options 10, 20, 50, 100 and 200 and a
  // value of 50, the index is 2 and the last index 4, so the fill is 50%; moving to position 3
  // reports 100.
  const index = options.findIndex(option => option.value === value)
  const lastIndex = options.length - 1
  const shown = options[index]?.label

  return (
    <div className="field" data-setting-id={id}>
      <span className="settings-slider-label">
        <label htmlFor={sliderId}>{useSettingLabel(id)}</label>
        <span>{shown}</span>
      </span>
      <input
        id={sliderId}
        type="range"
        max={lastIndex}
        value={index}
        aria-valuetext={shown}
        style={{ '--fill': `${(index / lastIndex) * 100}%` }}
        onChange={({ target }) => onChange(options[target.valueAsNumber]!.value)}
      />
    </div>
  )
}

interface InputFieldProps extends ComponentProps<'input'> {
  id: SettingId
  hint?: string
}

/**
 * The remaining props are spread after spellCheck, so a caller can turn spell checking on again.
 * The label element wraps the input, which ties them together without an id.
 */
export function InputField({ id, hint, ...input }: InputFieldProps) {
  return (
    <label className="field" data-setting-id={id}>
      <span>{useSettingLabel(id)}</span>
      <input spellCheck={false} {...input} />
      {hint && <small>{hint}</small>}
    </label>
  )
}

/**
 * This is a hook, since it calls useTranslator, so it must run on every render and not inside a
 * condition.
 */
export function useSettingLabel(id: SettingId): string {
  return useTranslator().t(`settings.rows.${id}.label`)
}
