import { isStroke } from '../../kit/keys/pressed-strokes'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { stillShown } from '../state/still-shown'
import { frontLeafId } from './front-view'
import { keyboardArrived, watchPresses } from './leaf-keyboard'

/** Whoever pauses for longer has looked up, and types for what they see. */
const LOOKS_UP_AFTER_MS = 1000

interface HeldPress {
  press: KeyboardEvent
  isWaiting(): boolean
  /** Tells afterwards whether what is in front is that for which this was typed. */
  isFor(front: ShellState): boolean
}

/** Views that are being opened for the user, one after another. */
interface Openings {
  count: number
  ended: Promise<unknown>
  /** What was in front before them. */
  leftLeafId: string | null
  /** Whoever turns to another view types for that. */
  isAwaited(): boolean
}

let newestOpenings: Openings | undefined
/** The machine that the user has chosen last, until it shows or will not. */
let chosen: { connectionId: string | null } | undefined
/** The machine was lost, and the view in front does not have the keyboard back yet. */
let isInterrupted = false
/** What is typed later, after one of these two, is typed for what shows. */
let blindUntil = 0
let held: HeldPress[] = []

/**
 * Holds back what is typed while a terminal is being opened, and gives it to that terminal: its user does not wait
 * for it, and whatever has had the keyboard before must not get the first letters, nor any when nothing opens.
 */
export function holdTyping<Opening>(open: () => Opening): Opening {
  const leftLeafId = frontLeafId(shell.getState())
  const openings = awaitedOpenings() ?? {
    count: 0,
    ended: Promise.resolve(),
    leftLeafId,
    isAwaited: watchPresses(),
  }
  newestOpenings = openings
  const opening = open()
  openings.count++
  const ended = Promise.allSettled([opening])
  openings.ended = Promise.all([openings.ended, ended])
  void ended
    .then(keyboardArrived)
    .then(() => openings.count--)
    .then(release)
  return opening
}

/** For a command that is meant for what is just being opened: settles when that is in front, or will not be. */
export async function awaitedShown(): Promise<void> {
  await awaitedOpenings()?.ended
}

/**
 * The same for another machine that the user has chosen, but only until they look up: the present one stays in use.
 * The returned function tells that it shows, or will not.
 */
export function holdTypingForMachine(connectionId: string | null): () => void {
  const own = { connectionId }
  chosen = own
  newestOpenings = undefined
  blindUntil = performance.now() + LOOKS_UP_AFTER_MS
  return () => {
    void keyboardArrived().then(() => {
      // An earlier one may take half a minute to fail.
      if (chosen === own) chosen = undefined
      release()
    })
  }
}

/** Also holds back what is typed on in a view when its machine is lost, until that is back. */
export function followHeldTyping(): void {
  addEventListener('keydown', hold, true)
  shell.subscribe(isConnected, isBack => {
    isInterrupted = true
    if (isBack) void keyboardArrived().then(release)
    // Nobody sees it at once, also after a rest.
    else if (isInView(document.activeElement)) blindUntil = performance.now() + LOOKS_UP_AFTER_MS
  })
}

function hold(press: KeyboardEvent): void {
  if (press.defaultPrevented || !isTyping(press)) return
  if (press.metaKey && !isStroke(press, 'Meta+V')) return
  if (!awaitedOpenings()) {
    const mayBeBlind = isInterrupted || chosen !== undefined
    if (mayBeBlind && press.timeStamp > blindUntil) return
    blindUntil = press.timeStamp + LOOKS_UP_AFTER_MS
    if (!mayBeBlind) return
  }
  press.preventDefault()
  press.stopPropagation()
  held.push({ press, ...awaited() })
}

function awaitedOpenings(): Openings | undefined {
  const isOpening = newestOpenings && newestOpenings.count > 0 && newestOpenings.isAwaited()
  return isOpening ? newestOpenings : undefined
}

function awaited(): Omit<HeldPress, 'press'> {
  const openings = awaitedOpenings()
  if (openings) {
    return {
      isWaiting: () => openings.count > 0,
      isFor: front => openings.isAwaited() && frontLeafId(front) !== openings.leftLeafId,
    }
  }
  if (chosen) {
    const own = chosen
    return {
      isWaiting: () => chosen === own,
      isFor: ({ activeConnectionId }) => activeConnectionId === own.connectionId,
    }
  }
  const leafId = frontLeafId(shell.getState())
  const isOnSameMachine = stillShown('machine')
  return {
    isWaiting: () => isInterrupted,
    isFor: front => isOnSameMachine() && frontLeafId(front) === leafId,
  }
}

function release(): void {
  const state = shell.getState()
  if (!isConnected(state)) return
  isInterrupted = false
  const { activeElement } = document
  const ready = held.filter(({ isWaiting }) => !isWaiting())
  held = held.filter(({ isWaiting }) => isWaiting())
  for (const { press, isFor } of ready) {
    if (!isFor(state) || !isInView(activeElement)) continue
    const isLeft = activeElement.dispatchEvent(new KeyboardEvent('keydown', press))
    // A text makes nothing of a key that the browser has not sent.
    const isLetter = [...press.key].length === 1 && !press.ctrlKey && !press.metaKey
    if (isLeft && isLetter) document.execCommand('insertText', false, press.key)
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
