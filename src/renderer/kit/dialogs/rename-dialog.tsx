import { useState } from 'react'
import { useTranslator } from '../localization/use-translator'
import { Dialog } from './dialog'

interface RenameDialogProps {
  title: string
  label: string
  /** The name as it is. */
  name: string
  maxLength: number
  placeholder?: string
  hint?: string
  /** What the button says while the field is empty. Without it, there has to be a name. */
  submitEmpty?: string
  onSubmit: (name: string) => void
  onCancel: () => void
}

/** One field for the new name of something. */
export function RenameDialog({
  title,
  label,
  name: initialName,
  maxLength,
  placeholder,
  hint,
  submitEmpty,
  onSubmit,
  onCancel,
}: RenameDialogProps) {
  const { t } = useTranslator()
  const [name, setName] = useState(initialName)
  const isBlank = name.trim() === ''
  const mayBeSubmitted = !isBlank || submitEmpty !== undefined

  return (
    <Dialog
      title={title}
      onSubmit={() => mayBeSubmitted && onSubmit(name)}
      onClose={onCancel}
      footer={
        <>
          <button type="button" className="button" onClick={onCancel}>
            {t('common.actions.cancel')}
          </button>
          <button type="submit" className="primary-button" disabled={!mayBeSubmitted}>
            {(isBlank && submitEmpty) || t('common.actions.rename')}
          </button>
        </>
      }
    >
      <label className="field">
        <span>{label}</span>
        <input
          type="text"
          maxLength={maxLength}
          placeholder={placeholder}
          value={name}
          onChange={event => setName(event.target.value)}
          // When the keyboard comes back later, the next letter must not replace what is typed.
          onFocus={event => name === initialName && event.target.select()}
        />
        {hint && <small>{hint}</small>}
      </label>
    </Dialog>
  )
}
