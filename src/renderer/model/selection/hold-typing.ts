import { shell } from '../state/shell-store'
import { frontLeafId } from './front-view'
import { keyboardArrived } from './leaf-keyboard'

/** How many views are being opened for the user. */
let openingCount = 0
/** What was in front before them. */
let leftLeafId: string | null = null
const held: KeyboardEvent[] = []

/**
 * Holds back what is typed while a terminal is being opened, and gives it to that terminal: its user does not wait
 * for it, and whatever has had the keyboard before must not get the first letters, nor any when nothing opens.
 */
export function holdTyping<Opening>(open: () => Opening): Opening {
  if (openingCount === 0) leftLeafId = frontLeafId(shell.getState())
  const opening = open()
  openingCount++
  void Promise.allSettled([opening]).then(keyboardArrived).then(release)
  return opening
}

export function followHeldTyping(): void {
  addEventListener('keydown', hold, true)
}

function hold(press: KeyboardEvent): void {
  if (openingCount === 0 || press.defaultPrevented || press.metaKey || !isTyping(press)) return
  press.preventDefault()
  press.stopPropagation()
  held.push(press)
}

function release(): void {
  openingCount--
  if (openingCount > 0) return
  const { activeElement } = document
  const hasOpened = frontLeafId(shell.getState()) !== leftLeafId
  for (const press of held.splice(0)) {
    if (!hasOpened || !isInView(activeElement)) continue
    const isLeft = activeElement.dispatchEvent(new KeyboardEvent('keydown', press))
    // A text makes nothing of a key that the browser has not sent.
    if (isLeft && [...press.key].length === 1) document.execCommand('insertText', false, press.key)
  }
}

/** Input methods keep their keys. */
function isTyping({ target, isComposing, keyCode }: KeyboardEvent): boolean {
  return !isComposing && keyCode !== 229 && (target === document.body || isInView(target))
}

/** What stands beside the views or above them keeps its keys. */
function isInView(place: EventTarget | null): place is Element {
  return place instanceof Element && place.matches('.terminal-native-input, .cm-content')
}
