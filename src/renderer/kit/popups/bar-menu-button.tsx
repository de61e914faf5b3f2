import { EllipsisVertical } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { IconButton } from '../look/icon-button'
import { ToolbarMenu } from './toolbar-menu'

interface BarMenuButtonProps {
  label: string
  /** Rows that are there at any width. Without them a wide bar needs no menu. */
  rows?: (onClose: () => void) => ReactNode
}

/** Opens a menu of the view bar that it stands in, with the buttons for which a narrow bar has no room. */
export function BarMenuButton({ label, rows }: BarMenuButtonProps) {
  const [button, setButton] = useState<HTMLElement | null>(null)
  const close = () => setButton(null)
  const folded = button ? foldedButtons(button.closest('.view-bar')!) : []

  return (
    <>
      <IconButton
        className={rows ? '' : 'is-for-folded'}
        label={label}
        aria-haspopup="menu"
        aria-expanded={button !== null}
        onClick={({ currentTarget }) => setButton(currentTarget)}
      >
        <EllipsisVertical />
      </IconButton>
      {button && (
        <ToolbarMenu label={label} anchor={button.getBoundingClientRect()} onClose={close}>
          {folded.map(({ name, button }) => (
            <button
              key={name}
              type="button"
              className="row"
              role="menuitem"
              disabled={button.disabled}
              onClick={() => {
                close()
                button.click()
              }}
            >
              {name}
            </button>
          ))}
          {folded.length > 0 && rows && <hr />}
          {rows?.(close)}
        </ToolbarMenu>
      )}
    </>
  )
}

function foldedButtons(bar: Element): { name: string; button: HTMLButtonElement }[] {
  return [...bar.querySelectorAll<HTMLButtonElement>('.is-foldable')]
    .filter(button => !button.checkVisibility({ visibilityProperty: true }))
    .map(button => ({ name: button.ariaLabel ?? button.textContent, button }))
}
