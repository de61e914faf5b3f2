import { tellCore } from '../core-connection'
import { isFreeForSite, returnToSite, usersFrame } from '../sites/users-keyboard'
import { isDialogWindow } from './dialog-window'
import { element } from './element'
import { frontRoot } from './front-root'
import { takeKeyboard } from './keyboard'
import { afterPause } from './late-strokes'

export interface DialogParts {
  className: string
  contents: Node[]
  focus: HTMLElement
  takeKey(event: KeyboardEvent): void
  /** Opened by a site, whose user may still be pressing something there. */
  isSudden?: boolean
}

/** Shows a modal dialog until `finish` is called with its answer. */
export async function showDialog<Answer>(
  draw: (finish: (answer: Answer) => void) => DialogParts,
): Promise<Answer> {
  const front = await frontRoot
  const frame = usersFrame()
  return new Promise(resolve => {
    const parts = draw(answer => {
      releaseKeyboard()
      // Gives the focus back to where it was, which may be in another dialog.
      dialog.close()
      dialog.remove()
      // Chromium gives nothing back to a frame that has got it by a press.
      if (frame && isFreeForSite()) void returnToSite(frame)
      resolve(answer)
    })
    const dialog = element('dialog', { className: `dialog ${parts.className}` }, ...parts.contents)
    dialog.ariaLabelledByElements = [...dialog.querySelectorAll('h2')]
    dialog.ariaDescribedByElements = [...dialog.querySelectorAll('p')]
    const releaseKeyboard = takeKeyboard(parts.isSudden ? afterPause(dialog, parts.takeKey) : parts.takeKey)
    // Escape is one of the dialog's own keys.
    dialog.oncancel = event => event.preventDefault()
    front.append(dialog)
    dialog.showModal()
    parts.focus.focus()
    if (isDialogWindow) fitWindow(dialog)
  })
}

/** A window of its own is as high as its dialog. */
function fitWindow(dialog: HTMLElement): void {
  const border = outerHeight - innerHeight
  tellCore('shell:fit', Math.ceil(dialog.getBoundingClientRect().bottom + border))
}
