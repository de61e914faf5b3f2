import { IS_MAC } from '../../../kit/keys/is-mac'
import { isStroke } from '../../../kit/keys/pressed-strokes'

interface ClipboardTarget {
  selectedText(): string
  /** Also what is only being selected. */
  copySelection(): void
  paste(text: string): void
  pasteClipboard(): void
  selectAll(): void
  /** Whether a middle click there is meant to paste. */
  pastesAt(element: EventTarget | null): boolean
}

/** Lets the browser's own copy and paste work in a pane, and their keys where the browser has none. */
export function connectClipboard(input: HTMLElement, target: ClipboardTarget, signal: AbortSignal): void {
  const copy = (event: ClipboardEvent) => {
    const text = target.selectedText()
    if (text === '') return target.copySelection()
    event.preventDefault()
    event.clipboardData?.setData('text/plain', text)
  }
  const paste = (event: ClipboardEvent) => {
    if (document.activeElement !== input) return
    event.preventDefault()
    target.paste(event.clipboardData?.getData('text/plain') ?? '')
  }
  const followKey = (press: KeyboardEvent) => {
    // On a Mac the browser knows them, but not one that was held back.
    if (press.defaultPrevented || (IS_MAC && press.isTrusted)) return
    if (isStroke(press, 'Meta+C') || isStroke(press, 'Ctrl+Insert')) {
      press.preventDefault()
      target.copySelection()
    } else if (isStroke(press, 'Meta+V') || isStroke(press, 'Shift+Insert')) {
      press.preventDefault()
      target.pasteClipboard()
    } else if (isStroke(press, 'Meta+A')) {
      press.preventDefault()
      target.selectAll()
    }
  }
  // On Linux the browser pastes into whatever has the keyboard, wherever the middle button goes up.
  const refuseStrayPaste = (release: MouseEvent) => {
    const wouldPaste = release.button === 1 && document.activeElement === input
    if (wouldPaste && !target.pastesAt(release.target)) release.preventDefault()
  }
  addEventListener('mouseup', refuseStrayPaste, { signal, capture: true })
  input.addEventListener('copy', copy, { signal })
  // What a middle click pastes goes to where the last text was selected, whatever has the keyboard.
  addEventListener('paste', paste, { signal })
  input.addEventListener('keydown', followKey, { signal })
}
