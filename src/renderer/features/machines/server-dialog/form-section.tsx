import { type ComponentProps, useState } from 'react'
import type { ServerForm } from '../../../../domain/machines/server-form'

/** What each part of the dialog is given. */
export interface FormSectionProps {
  form: ServerForm
  change: (changes: Partial<ServerForm>) => void
  /** Null takes the last failure away. */
  showFailure: (failure: unknown) => void
}

interface TextFieldProps extends Omit<ComponentProps<'input'>, 'onChange'> {
  label: string
  onChange: (text: string) => void
}

export function TextField({ label, onChange, ...input }: TextFieldProps) {
  return (
    <label className="field">
      <span>{label}</span>
      <input
        type="text"
        spellCheck={false}
        autoComplete="off"
        onChange={({ target }) => onChange(target.value)}
        {...input}
      />
    </label>
  )
}

/**
 * Gives whether the work runs, and how to start it. While it runs, it is not started again, so its button need only
 * look disabled. One that really is would lose the keyboard.
 */
export function useWork(work: () => Promise<void>, showFailure: (failure: unknown) => void) {
  const [isRunning, setRunning] = useState(false)
  const start = async () => {
    if (isRunning) return
    setRunning(true)
    await work().catch(showFailure)
    setRunning(false)
  }
  return [isRunning, start] as const
}
