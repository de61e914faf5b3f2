import { isModifierKey } from '../../../domain/shortcuts/command-stroke'
import { LOOKS_UP_AFTER_MS, typedAt } from '../../../domain/typing-pause'
import { readClipboardText } from '../../kit/clipboard-text'
import { watchForDialogs } from '../../kit/dialogs/layers'
import { isEditableTarget } from '../../kit/keys/is-editable-target'
import { isControlStroke, isStroke } from '../../kit/keys/pressed-strokes'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { stillShown } from '../state/still-shown'
import { leafKindOf } from '../views/view-kinds'
import { frontLeafId } from './front-view'
import {
  followAwaitedView,
  isTypedForNothing,
  keyboardArrived,
  leaveMissingView,
  typedForSomething,
  watchPresses,
} from './leaf-keyboard'
import { isInView, isSentFrom } from './written-field'

interface HeldPress {
  /** A key, or what a shortcut does. */
  press: KeyboardEvent | (() => unknown)
  isWaiting(): boolean
  /** Tells afterwards whether what is in front is that for which this was typed. */
  isFor(front: ShellState): boolean
  /** Whether another program has come in the place of that for which this was typed. */
  isOutlived?(front: ShellState): boolean
}

/** Views that are being opened for the user, one after another. */
interface Openings {
  count: number
  ended: Promise<unknown>
  /** What was in front before them. */
  leftLeafId: string | null
  hasFailed: boolean
  /** Whoever turns to another view types for that. */
  isAwaited(): boolean
}

let newestOpenings: Openings | undefined
/** The machine or file that the user has chosen last, until it shows or will not. */
let chosen: { isFor(front: ShellState): boolean; isAwaited(): boolean } | undefined
/** The machine was lost or has not been reached yet, and the view in front does not have the keyboard. */
let isInterrupted = true
/** What is typed later, after one of these two, is typed for what shows. */
let blindUntil = 0
/** The last key in a view or in a question that has come since, and whether the next ones may be a text, not an answer. */
let lastKey = { at: Number.NEGATIVE_INFINITY, isOfText: false, isCommand: false }
/** The view and program in which the present text was begun: its user has not seen yet what has come in their place. */
let begunIn: { leafId: string | null; program: string | undefined } = { leafId: null, program: undefined }
/** Its text comes after it, unless it is held. */
let lastPress: KeyboardEvent | undefined
let held: HeldPress[] = []
/** The question behind which something is held. Nothing overtakes that when it closes. */
let heldBehind: HTMLDialogElement | undefined
/** The question that something has led to which the user has asked for. */
let ownQuestion: EventTarget | null = null
/** When such a thing has failed last. */
let failedAt = Number.NEGATIVE_INFINITY
/** As it was when what is held could be typed. */
let clipboardText = ''

/**
 * Holds back what is typed while a terminal is being opened, and gives it to that terminal: its user does not wait
 * for it, and whatever has had the keyboard before must not get the first letters, nor any when nothing opens.
 */
export function holdTyping<Opening>(open: () => Opening): Opening {
  const openings = awaitedOpenings() ?? {
    count: 0,
    ended: Promise.resolve(),
    leftLeafId: frontLeafId(shell.getState()),
    hasFailed: false,
    isAwaited: watchPresses(),
  }
  newestOpenings = openings
  const opening = open()
  openings.count++
  followAwaitedView(true)
  const ended = Promise.allSettled([opening])
  openings.ended = Promise.all([openings.ended, ended])
  void ended
    .then(readyToType)
    .then(() => openings.count--)
    .then(() => followAwaitedView(openings.count > 0))
    // Comes last, for a held stroke may lead out of the view.
    .then(release)
  return opening
}

/**
 * What is typed while this closes in front is meant for the view that comes after it. It may come there only now, when
 * another one before it has closed.
 */
export function typeOnAfter<Closing extends Promise<unknown>>(
  closing: Closing,
  isFront: (state: ShellState) => boolean,
): Closing {
  const stop = shell.subscribe(isFront, isFrontNow => isFrontNow && holdTyping(() => closing), {
    fireImmediately: true,
  })
  void closing.then(stop, stop)
  return closing
}

/**
 * For a command that is meant for what is just being opened, or was until its user could see that it will not come: tells
 * whether that has come about.
 */
export function awaitedShown(): Promise<boolean> | undefined {
  const openings = awaitedOpenings()
  if (openings) return openings.ended.then(() => !openings.hasFailed)
  return isTypedForNothing() ? Promise.resolve(false) : undefined
}

/** For a command that acts on what is in front: it waits among the keys for the machine or file that its user has chosen. */
export function afterChosen(command: () => unknown): unknown {
  if (awaitedOpenings() || chosen?.isFor(shell.getState())) return command()
  if (!isTypingHeld()) {
    forgetCommands()
    return command()
  }
  held.push({ press: command, ...awaited(null) })
  return undefined
}

/**
 * Whoever goes on with what is in front does not expect a shortcut of before any more, which may close something. What they
 * have typed behind it was meant for what that leads to.
 */
function forgetCommands(): void {
  const first = held.findIndex(({ press }) => !(press instanceof KeyboardEvent))
  if (first !== -1) held = held.slice(0, first)
}

/** Whether what has just been typed waits for what the user has asked for. */
export function isTypingHeld(): boolean {
  return awaitedOpenings() !== undefined || (chosen?.isAwaited() === true && performance.now() <= blindUntil)
}

/**
 * Called when what the user types on for has failed. The rest of that is meant for nothing else either: a terminal would
 * run the end of a line.
 */
export function dropTypedOn(): void {
  failedAt = performance.now()
  const openings = awaitedOpenings()
  if (openings) openings.hasFailed = true
  if (isTypingHeld()) leaveMissingView()
}

/**
 * The same for a machine or file that the user has chosen, but only until they look up: what is in front stays in use.
 * The returned function tells that it shows, or will not.
 */
export function holdTypingForChosen(
  isFor: (front: ShellState) => boolean,
  isAwaited: () => boolean = () => true,
): () => void {
  const own = { isFor, isAwaited }
  chosen = own
  newestOpenings = undefined
  blindUntil = performance.now() + LOOKS_UP_AFTER_MS
  return () => {
    void readyToType().then(() => {
      // An earlier one may take half a minute to fail.
      if (chosen === own) chosen = undefined
      release()
    })
  }
}

/**
 * Also holds back what is typed on in a terminal when its machine is lost, until that is back, and when a question comes
 * by itself, until that is answered: its user has not seen it.
 */
export function followHeldTyping(): void {
  addEventListener('keydown', hold, true)
  addEventListener('keypress', holdLeftText, true)
  addEventListener('pointerdown', followPress, true)
  addEventListener('beforetoggle', followQuestion, true)
  shell.subscribe(isConnected, isBack => {
    isInterrupted = true
    if (isBack) void typedForSomething().then(releaseSoon)
    // Nobody sees it at once, also after a rest.
    else if (isInView(document.activeElement)) blindUntil = performance.now() + LOOKS_UP_AFTER_MS
  })
}

function followPress(): void {
  lastKey.at = Number.NEGATIVE_INFINITY
  forgetCommands()
  // It may have been meant for another view, which shows nothing of it.
  if (isInterrupted) blindUntil = 0
}

function followQuestion({ target, newState }: ToggleEvent): void {
  if (newState === 'open' && questionAround(target) === target) ownQuestion = isForUnshown() ? target : null
}

function hold(press: KeyboardEvent): void {
  lastPress = press
  followBegunText(press)
  const question = questionAround(press.target)
  if (!(question ? isWrittenOn(press) : isForComingView(press))) return
  press.preventDefault()
  press.stopPropagation()
  // Behind a command it may be meant as the answer, and could give one to a program in the next terminal.
  if (question && (question === ownQuestion || isForUnshown())) return
  held.push({ press, ...awaited(question) })
  if (!question) return
  heldBehind = question
  question.addEventListener('close', releaseSoon, { once: true })
}

/** The terminal may go between a key and its text, which then reaches nobody. */
function holdLeftText(text: KeyboardEvent): void {
  const press = lastPress
  if (!press || !isInView(press.target) || press.target.isConnected || !isForComingView(press)) return
  text.preventDefault()
  held.push({ press, ...awaited(null) })
  // On Linux an emoji has two texts.
  lastPress = undefined
}

function isForComingView(press: KeyboardEvent): boolean {
  if (!isTyping(press)) return false
  const isOfText = !press.defaultPrevented && !isModifierKey(press.key)
  const at = typedAt(press, performance.now())
  lastKey = { at, isOfText, isCommand: isCommand(press) }
  // A command leads elsewhere, as a press does.
  if (press.defaultPrevented && isInterrupted) blindUntil = 0
  if (press.defaultPrevented || (press.metaKey && !isStroke(press, 'Meta+V'))) return false
  if (awaitedOpenings() || heldBehind?.open === false) return true
  const isForLostView = isInterrupted && !isText(press.target) && !isTypedForNothing()
  const mayBeBlind = isForLostView || chosen?.isAwaited() === true
  if (mayBeBlind && at > blindUntil) {
    forgetCommands()
    // It reaches nobody, and the rest must not reach the view that comes back meanwhile.
    if (isForLostView && isOfText && press.target === document.body) leaveMissingView()
    return false
  }
  blindUntil = at + LOOKS_UP_AFTER_MS
  return mayBeBlind
}

/** It has no use for letters. */
function questionAround(place: EventTarget | null): HTMLDialogElement | null {
  return place instanceof Element ? place.closest('dialog[role="alertdialog"]') : null
}

/** Whoever types a letter into a question has not seen it, and does not mean it with the next Enter either. */
function isWrittenOn(press: KeyboardEvent): boolean {
  if (isCommand(press)) return false
  const at = typedAt(press, performance.now())
  if (at > lastKey.at + LOOKS_UP_AFTER_MS) lastKey.isOfText = false
  // Right after a command such as "Save", these two are an answer, and the next Enter is one, too.
  if (lastKey.isCommand && /^(Tab|Escape)$/.test(press.key)) lastKey.isOfText = false
  if (isLetter(press) && (lastKey.isOfText || press.key !== ' '))
    lastKey = { at, isOfText: true, isCommand: false }
  // But Space gives an answer, also one that Tab has led to.
  else if (!lastKey.isOfText) lastKey.at = Number.NEGATIVE_INFINITY
  return lastKey.isOfText
}

function isLetter(press: KeyboardEvent): boolean {
  return [...press.key].length === 1 && !isCommand(press)
}

function isCommand({ ctrlKey, metaKey }: KeyboardEvent): boolean {
  return ctrlKey || metaKey
}

/** Whether the user means what is still to come, or cannot have seen yet that it does not. */
function isForUnshown(): boolean {
  const isUnseen = performance.now() < failedAt + LOOKS_UP_AFTER_MS
  return awaitedOpenings() !== undefined || isTypedForNothing() || isUnseen
}

function awaitedOpenings(): Openings | undefined {
  const isOpening = newestOpenings && newestOpenings.count > 0 && newestOpenings.isAwaited()
  return isOpening ? newestOpenings : undefined
}

function awaited(question: HTMLDialogElement | null): Omit<HeldPress, 'press'> {
  const openings = awaitedOpenings()
  if (openings) {
    // A question has got the rest.
    const hasDialogCome = watchForDialogs()
    return {
      isWaiting: () => openings.count > 0,
      isFor: front =>
        !hasDialogCome() &&
        openings.isAwaited() &&
        // What has opened may have been closed again.
        !(openings.hasFailed && frontLeafId(front) === openings.leftLeafId),
    }
  }
  if (chosen?.isAwaited()) {
    const own = chosen
    return {
      isWaiting: () => chosen === own,
      isFor: own.isFor,
    }
  }
  const leafId = frontLeafId(shell.getState())
  const program = leafId === begunIn.leafId ? begunIn.program : undefined
  const isOnSameMachine = stillShown('machine')
  return {
    isWaiting: () => isInterrupted || question?.open === true,
    isFor: front => isOnSameMachine() && frontLeafId(front) === leafId,
    isOutlived: front => program !== undefined && programIn(front, leafId) !== program,
  }
}

function followBegunText(press: KeyboardEvent): void {
  const state = shell.getState()
  const leafId = frontLeafId(state)
  const isSoon = typedAt(press, performance.now()) <= lastKey.at + LOOKS_UP_AFTER_MS
  const isTypedOn = leafId === begunIn.leafId && isSoon
  // A new terminal shows only after its user has begun to type.
  if (!isTypedOn || !begunIn.program) begunIn = { leafId, program: programIn(state, leafId) }
}

function programIn(state: ShellState, leafId: string | null): string | undefined {
  return leafId === null ? undefined : leafKindOf(state, leafId)?.seenProgram?.(state, leafId)
}

function releaseSoon(): void {
  void readyToType().then(release)
}

async function readyToType(): Promise<void> {
  await keyboardArrived()
  if (held.some(({ press }) => isPaste(press))) clipboardText = (await readClipboardText()) ?? ''
}

function release(): void {
  if (!heldBehind?.open) heldBehind = undefined
  const state = shell.getState()
  if (!isConnected(state)) return
  isInterrupted = false
  const typed = held.filter(({ isWaiting, isFor }) => !isWaiting() && isFor(state))
  held = held.filter(({ isWaiting }) => isWaiting())
  // Another program would run the end of a line that was begun before it came, and get the rest of a password.
  const isTypedOn = typed.at(-1)?.isOutlived?.(state) && performance.now() <= lastKey.at + LOOKS_UP_AFTER_MS
  if (isTypedOn) leaveMissingView()
  const ready = typed.filter(({ isOutlived }) => !isOutlived?.(state))
  const canType = isInView(document.activeElement)
  for (const [index, { press }] of ready.entries()) {
    if (press instanceof KeyboardEvent) {
      if (canType) typeAgain(press)
      continue
    }
    press()
    // What follows a command is meant for what that leads to.
    const after = awaitedOpenings() ? awaited(null) : { isWaiting: () => false, isFor: () => true }
    held.unshift(...ready.slice(index + 1).map(({ press }) => ({ press, ...after })))
    releaseSoon()
    return
  }
}

/** An earlier key may have led out of the view by now, or to its search. */
function typeAgain(press: KeyboardEvent): void {
  const place = document.activeElement!
  const isLeft = place.dispatchEvent(new KeyboardEvent('keydown', press))
  if (isLeft && isText(place) && isPaste(press)) paste(place)
  // Anywhere else, Chromium would turn back to the text that has had the keyboard before.
  if (isLeft && isLetter(press) && isEditableTarget(place)) {
    // A text makes nothing of a key that the browser has not sent.
    document.execCommand('insertText', false, press.key)
    // It reads the letter at the next key. If it changes anything else before, the letter is lost.
    place.dispatchEvent(new KeyboardEvent('keydown'))
  }
  // Only then does the view come in front to which Tab has led.
  document.activeElement?.dispatchEvent(new KeyboardEvent('keyup', press))
}

function isPaste(press: HeldPress['press']): boolean {
  return press instanceof KeyboardEvent && isControlStroke(press, 'Meta+V')
}

/** The browser does it for its own keys alone. */
function paste(place: Element): void {
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', clipboardText)
  place.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
}

function isConnected({ connectionState }: ShellState): boolean {
  return connectionState === 'connected'
}

/** Input methods keep their keys. */
function isTyping({ target, isComposing, keyCode }: KeyboardEvent): boolean {
  const isOfDialog = isSentFrom(target) && awaitedOpenings() !== undefined
  return !isComposing && keyCode !== 229 && (target === document.body || isInView(target) || isOfDialog)
}

/** It needs no machine for what is typed on, and keeps the keyboard when that is lost. */
function isText(place: EventTarget | null): boolean {
  return place instanceof Element && place.matches('.cm-content')
}
