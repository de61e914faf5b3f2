import { shell } from '../../model/state/shell-store'

/**
 * Holds back what is typed while a terminal is being opened, and gives it to that terminal: its user does not wait
 * for it, and whatever runs in the terminal before must not get the first letters.
 */
export async function holdTyping(opening: Promise<void> | void): Promise<void> {
  const held: KeyboardEvent[] = []
  const hold = (press: KeyboardEvent) => {
    if (press.defaultPrevented || press.metaKey || !isTyping(press)) return
    press.preventDefault()
    press.stopPropagation()
    held.push(press)
  }
  addEventListener('keydown', hold, true)
  await opening
  await selectedPaneReady()
  removeEventListener('keydown', hold, true)
  for (const press of held) document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', press))
}

/** Input methods keep their keys, and dialogs theirs. */
function isTyping({ target, isComposing, keyCode }: KeyboardEvent): boolean {
  const isForInputMethod = isComposing || keyCode === 229
  return !isForInputMethod && target instanceof Element && target.matches('.terminal-native-input, body')
}

/** A dialog may keep the keyboard from the selected pane, so this gives up after a second or so. */
async function selectedPaneReady(): Promise<void> {
  for (let frame = 0; frame < 60 && !hasSelectedPaneKeyboard(); frame++) {
    await new Promise(requestAnimationFrame)
  }
}

function hasSelectedPaneKeyboard(): boolean {
  const pane = document.activeElement?.closest<HTMLElement>('[data-pane-id]')
  return pane?.dataset.paneId === shell.getState().selectedPaneId
}
