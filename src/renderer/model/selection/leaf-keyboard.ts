import { LOOKS_UP_AFTER_MS } from '../../../domain/typing-pause'
import { UNSEEN_MS } from '../../../domain/unseen'
import {
  type KeyboardHappening,
  type KeyboardHolder,
  nextKeyboardHolder,
} from '../../../domain/workbench/keyboard-holder'
import { isLayerOpen } from '../../kit/dialogs/layers'
import { isEditableTarget } from '../../kit/keys/is-editable-target'
import { leaveSite } from '../../kit/keys/leave-by-tab'
import { shell } from '../state/shell-store'
import { stillShown } from '../state/still-shown'
import { leafKindOf } from '../views/view-kinds'
import { coveringKey, frontKey, frontLeafId } from './front-view'
import { hearTyping, typingPaused } from './typing-pause'
import { isWrittenIn } from './written-field'

/** What takes text or scrolls by keys, or passes them on. The first one of a leaf gets the keyboard. */
const CONTROL =
  "[contenteditable='true'], textarea, [tabindex='0']:not(button, [role='separator']), [data-takes-keyboard]"
const CANVAS = '.canvas'
const COVERING_VIEW = '.covering-view'
/** Stands for what is still to come or to be seen, in place of a view that would get what is typed on for something else. */
const AWAITED_VIEW = '.awaited-view'
/** While the page has this, that also takes what is pressed on the canvas. */
const PASSED_OVER = 'data-canvas-passed-over'

interface UnseenView {
  /** Where the leaves stand that its user still sees. */
  spots: Map<string, DOMRect>
  /** Else it was one of them. */
  isInNewPlace: boolean
  press(leafId: string | null): void
}

let holder: KeyboardHolder = 'coming view'
/** While it is down, the browser decides who gets the keyboard. */
let pointer: 'down' | 'clicking' | 'idle' = 'idle'
/** Tells when a leaf that is waited for may be there. */
let changes: MutationObserver | undefined
/** Whether the user types on for one that is still to come. */
let isViewAwaited = false
/** Stands for the view in front if that has come by itself and nobody has seen it yet. */
let unseenView: UnseenView | undefined
let turnCount = 0
/** How many of the turns were a press of that moment. By the others came what the user had asked for before. */
let pressCount = 0
let awaiting: (() => void)[] = []
/** Those who wait while the user types for nothing. */
let awaitingUser: (() => void)[] = []

/** The user has turned to the view in front. It gets the keyboard as soon as it can take it. */
export function giveKeyboardToFront(): void {
  turnCount++
  isViewAwaited = false
  unseenView = undefined
  // An answer of the machine comes with no such event.
  if (globalThis.event && globalThis.event instanceof UIEvent) pressCount++
  tell('turned to a view')
}

/** For what takes a while: tells later whether the user has turned to no other view. */
export function watchUser(): () => boolean {
  const countBefore = turnCount
  return () => turnCount === countBefore
}

/**
 * The same, but what they had asked for before may have come in front. On another machine nothing has, however late this
 * one answers.
 */
export function watchPresses(): () => boolean {
  const countBefore = pressCount
  const isOnSameMachine = stillShown('machine')
  return () => pressCount === countBefore && isOnSameMachine()
}

/** Settles when the view in front has the keyboard, unless something else keeps it. */
export function keyboardArrived(): Promise<void> {
  return new Promise(resolve => {
    awaiting.push(resolve)
    settle()
  })
}

/** Called when a terminal or file begins to come, and when it is there or will not come. */
export function followAwaitedView(isComing: boolean): void {
  isViewAwaited = isComing
  tell('front changed')
}

/**
 * Called when a view has come in front by itself, and before the page shows it. It gets no keys until this ends, or its
 * user presses anything that they have seen. What they press on the canvas is meant for what has stood there before:
 * `pressed` tells which leaf that was.
 */
export function followUnseenView() {
  let press!: UnseenView['press']
  const pressed = new Promise<string | null>(resolve => (press = resolve))
  const spots = unseenView?.spots ?? leafSpots()
  const own = { spots, isInNewPlace: !spots.has(frontKey(shell.getState()) ?? ''), press }
  unseenView = own
  tell('front changed')
  const isUnseen = () => unseenView === own
  return { isUnseen, pressed, end: () => isUnseen() && leaveUnseenView() }
}

function leaveUnseenView(): void {
  unseenView = undefined
  tell('front changed')
}

function leafSpots(): Map<string, DOMRect> {
  const surfaces = changes
    ? document.querySelectorAll<HTMLElement>('[data-workbench-leaf-id]:not([hidden])')
    : []
  return new Map(
    [...surfaces].map(surface => [surface.dataset.workbenchLeafId!, surface.getBoundingClientRect()]),
  )
}

/** Called before the view goes, because another window or computer has closed it, or an agent. */
export function leaveClosedElsewhere(key: string): void {
  if (frontKey(shell.getState()) === key) leaveClosedView(LOOKS_UP_AFTER_MS)
}

/**
 * Called when a site that was in front has closed itself. Another site gets what is typed on at once, as in every browser:
 * a sign-in returns to one.
 */
export function leaveClosedSite(): void {
  const state = shell.getState()
  const leafId = frontLeafId(state)
  if (leafId !== null && leafKindOf(state, leafId)?.hasKeyboardOutside) return
  leaveClosedView()
}

/** Its user may be typing there, and first has to see what is in front now. */
function leaveClosedView(pauseMs?: number): void {
  tell('closed elsewhere')
  setTimeout(() => returnAfterTyping(pauseMs), UNSEEN_MS)
}

/** What is typed on in a field when its machine is lost, such as that of a search, is meant for no text that comes back. */
function leaveLostMachine(): void {
  const { activeElement } = document
  const surface = activeElement?.closest('[data-workbench-leaf-id]')
  if (surface && isEditableTarget(activeElement) && surface.querySelector(CONTROL) !== activeElement)
    tell('closed elsewhere')
}

/** The only one who moves the keyboard between the views, and to them when whatever had it has gone. */
export function keepKeyboard(): void {
  changes = new MutationObserver(settle)
  shell.subscribe(frontKey, () => tell('front changed'))
  shell.subscribe(
    ({ connectionState }) => connectionState === 'connected',
    isBack => isBack || leaveLostMachine(),
  )
  // On another machine nothing of that comes back. The first one comes by itself.
  shell.subscribe(
    ({ activeConnectionId }) => activeConnectionId,
    () => isTypedForNothing() && shell.getState().initialConnectionSettled && giveKeyboardToFront(),
  )
  addEventListener('focusin', followMove, true)
  addEventListener('focusout', followLoss, true)
  // Tab that leads into the window reaches its first control a moment later.
  addEventListener('focus', () => requestAnimationFrame(returnKeyboard))
  // A busy Chromium may tell of a site so late that nobody has it any more. A letter still goes where it comes to.
  addEventListener('keydown', returnKeyboard, true)
  addEventListener('beforetoggle', followAnswer, true)
  addEventListener('pointerdown', startPress, true)
  for (const end of ['pointerup', 'pointercancel', 'dragend']) addEventListener(end, endPress, true)
  // What the shell draws stands beside the body.
  document.body.addEventListener('mousedown', keepFromButtons)
}

function tell(happening: KeyboardHappening): void {
  holder = nextKeyboardHolder(holder, happening)
  if (!isTypedForNothing()) {
    for (const tellReturn of awaitingUser) tellReturn()
    awaitingUser = []
  }
  // What React has begun to change is done by then.
  queueMicrotask(settle)
}

function settle(): void {
  if (!changes) return
  document.documentElement.toggleAttribute(PASSED_OVER, unseenView?.isInNewPlace === true)
  changes.disconnect()
  const front = holder === 'coming view' ? frontSurface() : null
  // A covering view may have no use for keys.
  if (front === null || front === COVERING_VIEW || isLayerOpen()) {
    for (const tellArrival of awaiting) tellArrival()
    awaiting = []
  }
  if (front === null) return
  changes.observe(document.body, { childList: true, subtree: true, attributes: true })
  if (pointer === 'down' || isLayerOpen()) return
  const surface = document.querySelector<HTMLElement>(front)
  if (!surface) return
  if (!hasKeyboard(surface)) {
    // A view with nothing to type or scroll in has it itself.
    const control = surface.querySelector<HTMLElement>(CONTROL) ?? surface.querySelector('[tabindex="-1"]')
    ;(control ?? surface).focus({ preventScroll: true })
  }
  // Chromium tells of no move while a site still has the keyboard.
  if (hasKeyboard(surface)) tell('reached a view')
}

/** By what the view in front is found in the page. */
function frontSurface(): string | null {
  if (unseenView) return AWAITED_VIEW
  const state = shell.getState()
  const leafId = frontLeafId(state)
  if (leafId === null) return coveringKey(state) === null ? null : COVERING_VIEW
  if (isViewAwaited && leafKindOf(state, leafId)?.hasKeyboardOutside) return AWAITED_VIEW
  return `[data-workbench-leaf-id="${CSS.escape(leafId)}"]`
}

function hasKeyboard(surface: HTMLElement): boolean {
  const { activeElement } = document
  const { workbenchLeafId: leafId } = surface.dataset
  if (leafId && leafKindOf(shell.getState(), leafId)?.hasKeyboardOutside?.(leafId)) return true
  return activeElement !== null && surface.contains(activeElement) && usesKeys(activeElement)
}

function followMove({ target, relatedTarget }: FocusEvent): void {
  const taker = target as HTMLElement
  if (taker.matches('.shell-site-edge')) leaveSite(taker)
  // A dialog that closes gives the keyboard back by itself, also in the middle of a text.
  else if (isWrittenIn(relatedTarget) && isAbovePage(relatedTarget) && !isLayerOpen()) {
    taker.blur()
    leaveTakenField()
  }
  // Whatever closes gives the keyboard back to where it was, though the user may have gone elsewhere by it. React may be
  // taking it away just now, and tells nobody of a focus meanwhile.
  else if (isAbovePage(taker) || (isAbovePage(relatedTarget) && pointer !== 'down')) queueMicrotask(settle)
  else if (!usesKeys(taker)) tell('lost')
  else tell(isBesideCanvas(taker) ? 'reached a place beside' : 'reached a view')
}

function followLoss({ target, relatedTarget }: FocusEvent): void {
  if (relatedTarget) return
  const loser = target as Element
  const wasAbovePage = isAbovePage(loser)
  const isOfPage = document.body.contains(loser)
  queueMicrotask(() => {
    if (wasAbovePage) settle()
    const isThere = loser.checkVisibility({ visibilityProperty: true }) && !loser.matches(':disabled')
    // Else it was left on purpose: Tab leads out of the page and in again, and a pane lets its site take over. The shell
    // gives it back by itself, to a site a moment later.
    if (!isOfPage || isThere) return
    // One that is merely covered comes back with its text.
    if (isWrittenIn(loser) && !loser.isConnected && isKeyboardFree()) leaveTakenField()
    else returnKeyboard()
  })
}

/** Whether what the user typed for has gone or failed, and they have not paused since. */
export function isTypedForNothing(): boolean {
  return holder === 'nobody'
}

/** Settles when they have paused or turned to a view, or at once. */
export function typedForSomething(): Promise<void> {
  return new Promise(resolve => (isTypedForNothing() ? awaitingUser.push(resolve) : resolve()))
}

/**
 * Called when the one that its user types on for will not come. What is in front gets the keyboard once they have
 * looked up: a rest before tells nothing, for they could not see it yet.
 */
export function leaveMissingView(): void {
  if (!changes) return
  const { activeElement } = document
  if (activeElement instanceof HTMLElement && activeElement.closest(CANVAS)) activeElement.blur()
  tell('taken away')
  hearTyping()
  returnAfterTyping(LOOKS_UP_AFTER_MS)
}

/** The rest of a name or a search would run as a command. */
function leaveTakenField(): void {
  tell('taken away')
  returnAfterTyping()
}

/** Whoever types on looks up soon. */
function returnAfterTyping(pauseMs?: number): void {
  void typingPaused(null, pauseMs).then(() => holder === 'nobody' && tell('turned to a view'))
}

/** Whoever has answered a question has looked up. */
function followAnswer({ target, newState }: ToggleEvent): void {
  const isAnswered = newState === 'closed' && (target as Element).matches('[role="alertdialog"]')
  if (isAnswered && isTypedForNothing()) tell('turned to a view')
}

/** Puts the keyboard into the view in front when something else has had it for a while, and nobody has it now. */
export function returnKeyboard(): void {
  if (isKeyboardFree()) tell('lost')
}

function isKeyboardFree(): boolean {
  return document.activeElement === document.body && !isLayerOpen()
}

function startPress(press: PointerEvent): void {
  // The page may hear that a site is pressed, and not of the end of that.
  if (!isFrame(press.target as Element)) pointer = 'down'
  if (!unseenView) return
  if ((press.target as Element).matches(AWAITED_VIEW)) {
    // They may be about to type there.
    hearTyping()
    unseenView.press(leafAt(press, unseenView.spots))
    tell('turned to a view')
  } else leaveUnseenView()
}

/** The leaf that is shown at this spot, though something covers the page. */
export function leafBelow(spot: Pick<MouseEvent, 'clientX' | 'clientY'>): string | null {
  return leafAt(spot, leafSpots())
}

function leafAt(
  { clientX: x, clientY: y }: Pick<MouseEvent, 'clientX' | 'clientY'>,
  spots: UnseenView['spots'],
): string | null {
  for (const [leafId, { left, right, top, bottom }] of spots)
    if (left <= x && x < right && top <= y && y < bottom) return leafId
  return null
}

function endPress(): void {
  pointer = 'clicking'
  settle()
  returnKeyboard()
  // The click on a label gives the keyboard to its control.
  setTimeout(() => {
    if (pointer === 'clicking') pointer = 'idle'
  })
}

/**
 * A press on a button, or on an empty spot, leaves the keyboard to the view or tree that has it, or is to have it: what is
 * typed right after it arrives, and a menu or dialog that the button opens gives it back there. Fields of a toolbar are
 * left by it.
 */
function keepFromButtons(press: MouseEvent): void {
  const { activeElement } = document
  const isInUse =
    holder === 'beside' ||
    activeElement === document.body ||
    activeElement?.closest('[data-workbench-leaf-id]')
  const isElsewhere = press.target instanceof Element && !needsPress(press.target)
  if (isInUse && isElsewhere && !activeElement?.matches('input')) press.preventDefault()
}

/** Whether a press there begins something that the page itself does: take the keyboard, select text, drag. */
function needsPress(target: Element): boolean {
  const user = target.closest(
    'button, a, input, textarea, select, label, summary, [tabindex="0"], [contenteditable], [draggable="true"]',
  )
  return user
    ? !user.matches('button:not([role="combobox"])')
    : getComputedStyle(target).userSelect !== 'none'
}

/** A button that was merely pressed has no use for keys, nor has what only holds other controls. */
function usesKeys(element: Element): boolean {
  if (isFrame(element) || isEditableTarget(element) || element.matches('[role="combobox"]')) return true
  return (
    element.closest(CONTROL) !== null ||
    (pointer === 'idle' && element.matches('button, a, input, summary, [role="separator"]'))
  )
}

/** A button there gives way to whatever comes in front. */
function isBesideCanvas(element: Element): boolean {
  return !isFrame(element) && !element.closest(CANVAS) && !element.matches('button')
}

/** The shell's own questions and menus stand beside the body, and so do sites. */
function isAbovePage(place: EventTarget | null): boolean {
  if (!(place instanceof Element) || isFrame(place)) return false
  return !document.body.contains(place) || place.closest('dialog') !== null
}

function isFrame({ localName }: Element): boolean {
  return /frame$/.test(localName)
}
