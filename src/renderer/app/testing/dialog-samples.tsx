import { useState } from 'react'
import { createRoot } from 'react-dom/client'
import { Dialog } from '../dialogs/dialog'
import { WindowDialogs } from '../dialogs/window-dialogs'
import { AppSelect } from '../popups/app-select'

/** Puts the window's dialogs on an empty page, which then follow the shell's state. */
export function showWindowDialogs(): void {
  render(<WindowDialogs />)
}

/** Shows a dialog with a select near the window's lower edge. */
export function showSelectDialog(): void {
  render(<SelectDialog />)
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

function render(sample: React.ReactNode): void {
  createRoot(document.body.appendChild(document.createElement('div'))).render(sample)
}
