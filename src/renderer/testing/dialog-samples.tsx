import { type ReactNode, useState } from 'react'
import { createRoot } from 'react-dom/client'
import { WindowDialogs } from '../app/window/window-dialogs'
import { Dialog } from '../kit/dialogs/dialog'
import { AnchoredPopover } from '../kit/popups/anchored-popover'
import { AppSelect } from '../kit/popups/app-select'
import { PopoverButton } from '../kit/popups/popover-button'
import '../kit/look/look.css'

/** Puts the window's dialogs on an empty page, which then follow the shell's state. */
export function showWindowDialogs(): void {
  render(<WindowDialogs />)
}

/** Shows a dialog with a select near the window's lower edge. */
export function showSelectDialog(): void {
  render(<SelectDialog />)
}

/** Shows a button in the window's lower right corner that opens a popover. */
export function showPopoverButton(): void {
  render(
    <div style={{ position: 'fixed', right: 0, bottom: 0 }}>
      <PopoverButton
        popover={place => (
          <AnchoredPopover {...place} width={300} label="Details">
            Details
          </AnchoredPopover>
        )}
      >
        Open
      </PopoverButton>
    </div>,
  )
}

function SelectDialog() {
  const [value, setValue] = useState('2')
  const [isOpen, setIsOpen] = useState(true)
  if (!isOpen) return null

  return (
    <Dialog title="Sample" onClose={() => setIsOpen(false)}>
      <div style={{ position: 'fixed', bottom: 150, width: 200 }}>
        <AppSelect
          ariaLabel="Number"
          options={['1', '2', '3'].map(number => ({ value: number, label: `Number ${number}` }))}
          value={value}
          onChange={setValue}
        />
      </div>
    </Dialog>
  )
}

function render(sample: ReactNode): void {
  createRoot(document.body.appendChild(document.createElement('div'))).render(sample)
}
