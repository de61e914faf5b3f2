/*
 * Shows a button and, while an anchor is kept, what `popover` draws with it. The anchor is the
 * button's box as measured at the click, and does not follow later moves. A lazy popover suspends
 * only its own boundary, so the button stays while it loads.
 */
import { type ReactNode, Suspense, useState } from 'react'

interface PopoverButtonProps {
  /** As `aria-haspopup` names it. */
  kind?: 'dialog' | 'menu'
  className?: string
  title?: string
  label?: string
  disabled?: boolean
  onOpen?: () => void
  /** Draws an `AnchoredPopover`. */
  popover: (place: { anchor: DOMRect; onClose: () => void }) => ReactNode
  children: ReactNode
}

/** A button that shows a popover above itself. */
export function PopoverButton(props: PopoverButtonProps) {
  const { kind = 'dialog', className = '', title, label, disabled, onOpen, popover, children } = props
  const [anchor, setAnchor] = useState<DOMRect | null>(null)
  const toggle = (button: HTMLElement) => {
    // Before the popover is drawn, and not on the click that closes it.
    if (!anchor) onOpen?.()
    setAnchor(anchor ? null : button.getBoundingClientRect())
  }

  return (
    <>
      <button
        type="button"
        className={`bar-button ${className}`}
        title={title}
        aria-label={label}
        aria-haspopup={kind}
        aria-expanded={anchor !== null}
        disabled={disabled}
        onClick={({ currentTarget }) => toggle(currentTarget)}
      >
        {children}
      </button>
      {anchor && <Suspense>{popover({ anchor, onClose: () => setAnchor(null) })}</Suspense>}
    </>
  )
}
