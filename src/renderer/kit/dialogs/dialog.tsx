import { type KeyboardEvent, type ReactNode, type SyntheticEvent, useId } from 'react'
import { closeOnEscape } from './close-on-escape'
import { ModalLayer } from './modal-layer'
import './dialog.css'

interface DialogProps {
  title: string
  /** What the dialog is, where its title tells something else. */
  label?: string
  explanation?: ReactNode
  /** One icon above the title. */
  icon?: ReactNode
  /** Another one beside it. */
  titleIcon?: ReactNode
  /** The buttons, the primary one last. It has the type "submit", so that Enter in a field presses it. */
  footer?: ReactNode
  onSubmit?: () => void
  /** Called for Escape. Without it, the buttons are the only way out. */
  onClose?: () => void
  /** A press beside the dialog closes it, too. */
  closesOnOutsidePress?: boolean
  /** Enter with Command, or Control, submits it from anywhere. Not for what a slip of the hand must not answer. */
  submitsByShortcut?: boolean
  /** "alertdialog" when something has happened that needs an answer. It takes nothing of what is being typed elsewhere. */
  role?: 'dialog' | 'alertdialog'
  children?: ReactNode
}

/** A question above everything else in the window. Its first control has the keyboard, and Tab stays inside. */
export function Dialog({
  title,
  label,
  explanation,
  icon,
  titleIcon,
  footer,
  onSubmit,
  onClose,
  closesOnOutsidePress = false,
  submitsByShortcut = false,
  role,
  children,
}: DialogProps) {
  const id = useId()

  const submit = (event: SyntheticEvent) => {
    event.preventDefault()
    onSubmit?.()
  }
  const followKeys = (press: KeyboardEvent) => {
    if (onClose) closeOnEscape(press, onClose)
    if (submitsByShortcut && press.key === 'Enter' && (press.metaKey || press.ctrlKey)) submit(press)
  }

  return (
    <ModalLayer
      role={role}
      aria-label={label}
      aria-labelledby={label ? undefined : `${id}-title`}
      aria-describedby={explanation ? `${id}-explanation` : undefined}
      onKeyDown={followKeys}
      onOutsidePress={closesOnOutsidePress ? onClose : undefined}
    >
      <form className="floating dialog" onSubmit={submit}>
        {icon}
        <h2 id={`${id}-title`}>
          {title}
          {titleIcon}
        </h2>
        {explanation && (
          <p id={`${id}-explanation`} className="dialog-explanation">
            {explanation}
          </p>
        )}
        {children}
        {footer && <footer>{footer}</footer>}
      </form>
    </ModalLayer>
  )
}
