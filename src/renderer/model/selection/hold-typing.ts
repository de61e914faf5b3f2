import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { frontLeafId } from './front-view'
import { keyboardArrived } from './leaf-keyboard'

/** Until they have seen that the line has broken, people type on. What comes after such a pause is for no terminal. */
const TYPING_ON_MS = 1000

interface HeldPress {
  press: KeyboardEvent
  /** Tells by the view in front afterwards whether this was typed for it. */
  isFor(leafId: string | null): boolean
}

/** How many views are being opened for the user. */
let openingCount = 0
/** What was in front before them. */
let leftLeafId: string | null = null
/** The machine was lost, and the view in front does not have the keyboard back yet. */
let isInterrupted = false
let typedAt = Number.NEGATIVE_INFINITY
const held: HeldPress[] = []

/**
 * Holds back what is typed while a terminal is being opened, and gives it to that terminal: its user does not wait
 * for it, and whatever has had the keyboard before must not get the first letters, nor any when nothing opens.
 */
export function holdTyping<Opening>(open: () => Opening): Opening {
  if (openingCount === 0) leftLeafId = frontLeafId(shell.getState())
  const opening = open()
  openingCount++
  void Promise.allSettled([opening])
    .then(keyboardArrived)
    .then(() => openingCount--)
    .then(release)
  return opening
}

/** Also holds back what is typed on in a view when its machine is lost, until that is back. */
export function followHeldTyping(): void {
  addEventListener('keydown', hold, true)
  shell.subscribe(isConnected, isBack => {
    isInterrupted = true
    if (isBack) void keyboardArrived().then(release)
  })
}

function hold(press: KeyboardEvent): void {
  if (press.defaultPrevented || press.metaKey || !isTyping(press)) return
  const isOpening = openingCount > 0
  if (isInterrupted && !isOpening && press.timeStamp - typedAt > TYPING_ON_MS) return
  typedAt = press.timeStamp
  if (!isInterrupted && !isOpening) return
  press.preventDefault()
  press.stopPropagation()
  const leafId = isOpening ? leftLeafId : frontLeafId(shell.getState())
  held.push({ press, isFor: frontId => (frontId === leafId) !== isOpening })
}

function release(): void {
  if (openingCount > 0 || !isConnected(shell.getState())) return
  isInterrupted = false
  const { activeElement } = document
  const frontId = frontLeafId(shell.getState())
  for (const { press, isFor } of held.splice(0)) {
    if (!isFor(frontId) || !isInView(activeElement)) continue
    const isLeft = activeElement.dispatchEvent(new KeyboardEvent('keydown', press))
    // A text makes nothing of a key that the browser has not sent.
    if (isLeft && [...press.key].length === 1) document.execCommand('insertText', false, press.key)
  }
}

function isConnected({ connectionState }: ShellState): boolean {
  return connectionState === 'connected'
}

/** Input methods keep their keys. */
function isTyping({ target, isComposing, keyCode }: KeyboardEvent): boolean {
  return !isComposing && keyCode !== 229 && (target === document.body || isInView(target))
}

/** What stands beside the views or above them keeps its keys. */
function isInView(place: EventTarget | null): place is Element {
  return place instanceof Element && place.matches('.terminal-native-input, .cm-content')
}
