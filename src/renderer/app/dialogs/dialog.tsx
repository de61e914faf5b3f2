import { type FormEvent, type ReactNode, useId, useLayoutEffect, useRef } from 'react'
import { closeOnEscape } from './close-on-escape'
import './dialog.css'

interface DialogProps {
  title: string
  explanation?: string
  /** One icon above the title. */
  icon?: ReactNode
  /** The buttons, the primary one last. It has the type "submit", so that Enter in a field presses it. */
  footer?: ReactNode
  onSubmit?: () => void
  /** Called for Escape. Without it, the buttons are the only way out. */
  onClose?: () => void
  /** "alertdialog" when something has happened that needs an answer. */
  role?: 'dialog' | 'alertdialog'
  children?: ReactNode
}

/** A question above everything else in the window. Its first control has the keyboard, and Tab stays inside. */
export function Dialog({ title, explanation, icon, footer, onSubmit, onClose, role, children }: DialogProps) {
  const id = useId()
  const element = useRef<HTMLDialogElement>(null)

  useLayoutEffect(() => {
    const dialog = element.current
    dialog?.showModal()
    // Closing, unlike removing, gives the keyboard back to where it was.
    return () => dialog?.close()
  }, [])

  const submit = (event: FormEvent) => {
    event.preventDefault()
    onSubmit?.()
  }

  return (
    <dialog
      ref={element}
      className="modal-backdrop"
      role={role}
      // Chromium's own Escape also ends text compositions, and closes at the second press whatever the page says.
      closedby="none"
      aria-labelledby={`${id}-title`}
      aria-describedby={explanation && `${id}-explanation`}
      onKeyDown={event => onClose && closeOnEscape(event, onClose)}
    >
      <form className="dialog" onSubmit={submit}>
        {icon}
        <h2 id={`${id}-title`}>{title}</h2>
        {explanation && (
          <p id={`${id}-explanation`} className="dialog-explanation">
            {explanation}
          </p>
        )}
        {children}
        {footer && <footer>{footer}</footer>}
      </form>
    </dialog>
  )
}
