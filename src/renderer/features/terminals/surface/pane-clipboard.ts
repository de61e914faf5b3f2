import { eventStroke } from '../../../../domain/shortcuts/command-stroke'
import { IS_MAC } from '../../../kit/keys/is-mac'

export interface ClipboardTarget {
  selectedText(): string
  copy(text: string): void
  paste(text: string): void
  pasteClipboard(): void
}

/** Lets the browser's own copy and paste work in a pane, and the Super strokes where the browser has none. */
export function connectClipboard(input: HTMLElement, target: ClipboardTarget, signal: AbortSignal): void {
  const copy = (event: ClipboardEvent) => {
    const text = target.selectedText()
    if (text === '') return
    event.preventDefault()
    event.clipboardData?.setData('text/plain', text)
  }
  const paste = (event: ClipboardEvent) => {
    event.preventDefault()
    target.paste(event.clipboardData?.getData('text/plain') ?? '')
  }
  const takeSuperStroke = (press: KeyboardEvent) => {
    if (!press.metaKey || press.defaultPrevented) return
    // Chromium would type the letter.
    press.preventDefault()
    const stroke = eventStroke(press)
    if (stroke === 'Meta+C' && target.selectedText() !== '') target.copy(target.selectedText())
    if (stroke === 'Meta+V') target.pasteClipboard()
  }
  input.addEventListener('copy', copy, { signal })
  input.addEventListener('paste', paste, { signal })
  if (!IS_MAC) input.addEventListener('keydown', takeSuperStroke, { signal })
}
