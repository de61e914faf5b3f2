/*
 * Sets a labelled AppSelect above an optional hint, and passes the label on as the select's
 * accessible name.
 */
import type { ReactNode } from 'react'
import { AppSelect } from '../../../kit/popups/app-select'

interface SelectFieldProps<Value extends string> {
  label: string
  options: readonly { value: Value; label: string }[]
  /**
   * Left out of inference, so a value missing from the options is a type error.
   */
  value: NoInfer<Value>
  onChange: (value: Value) => void
  hint?: ReactNode
}

export function SelectField<Value extends string>({ label, hint, ...select }: SelectFieldProps<Value>) {
  return (
    <div className="field">
      <span>{label}</span>
      <AppSelect ariaLabel={label} {...select} />
      {hint && <small>{hint}</small>}
    </div>
  )
}
