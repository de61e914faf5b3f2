import { shallow } from 'zustand/vanilla/shallow'
import {
  BESIDE,
  type KeyboardHappening,
  type KeyboardHolder,
  nextKeyboardHolder,
} from '../../../domain/workbench/keyboard-holder'
import { watchLayers } from '../../kit/dialogs/layers'
import { shell } from '../state/shell-store'
import { leafKindOf } from '../views/view-kinds'
import { frontLeafId } from './front-view'
import { CONTROLS, isInPage, isInShell, LEAF, needsKeys, needsPress } from './keyboard-needs'

let holder = BESIDE
let isKept = false
let isSettling = false
/** Else a site that has the keyboard may just not have told of it. */
let isDecided = false
/** While the pointer is down, the browser decides who gets the keyboard. */
let isPressing = false
/** What has the keyboard by a mere press. */
let pressed: Element | null = null
/** How often the user has gone somewhere else. */
let moveCount = 0

/** Puts the keyboard into a leaf that the user has turned to, as soon as its surface is there. */
export function giveKeyboardTo(leafId: string): void {
  tell({ type: 'user went', to: { kind: 'leaf', leafId } })
}

/** For what takes a while: tells later whether the user is still where he was. */
export function watchUser(): () => boolean {
  const countBefore = moveCount
  return () => moveCount === countBefore
}

/** Called before the leaf goes, because another window or computer has closed it. */
export function leaveClosedElsewhere(leafId: string): void {
  tell({ type: 'closed elsewhere', leafId })
}

/** For whatever may have been waited for: a surface that can take the keyboard now, or the end of what had it. */
export function settleKeyboard(): void {
  if (!isKept || isSettling) return
  isSettling = true
  // What React has begun to change is done by then.
  queueMicrotask(settle)
}

/** The only one who moves the keyboard without the user: to whom it belongs, whenever somebody else or nobody has it. */
export function keepKeyboard(): () => void {
  const listening = new AbortController()
  const options = { signal: listening.signal, capture: true }
  const stops = [
    shell.subscribe(frontLeafId, leafId => tell({ type: 'front changed', leafId })),
    watchLayers(isOpen => tell({ type: isOpen ? 'layer opened' : 'layer closed' })),
  ]
  const press = () => {
    isPressing = true
  }
  const release = () => {
    isPressing = false
    // The click comes first.
    setTimeout(settleKeyboard)
  }
  addEventListener('focusin', followMove, options)
  addEventListener('focusout', followLoss, options)
  addEventListener('pointerdown', press, options)
  for (const end of ['pointerup', 'pointercancel', 'dragend']) addEventListener(end, release, options)
  // Tab that leads into the window reaches its first control a moment later.
  addEventListener('focus', () => requestAnimationFrame(settleKeyboard), { signal: listening.signal })
  document.addEventListener('visibilitychange', settleKeyboard, options)
  document.addEventListener('mousedown', keepFromButtons, { signal: listening.signal })
  isKept = true
  return () => {
    isKept = false
    listening.abort()
    for (const stop of stops) stop()
  }
}

function tell(happening: KeyboardHappening): void {
  follow(happening)
  isDecided = true
  settleKeyboard()
}

function follow(happening: KeyboardHappening): void {
  const before = holder
  holder = nextKeyboardHolder(before, happening)
  if (happening.type === 'user went' && !shallow(before, holder)) moveCount++
}

function followMove({ target, relatedTarget: before }: FocusEvent): void {
  const taker = target as Element
  // A site tells of it by itself.
  if (!isInPage(taker)) return
  pressed = isPressing ? taker : null
  // Whatever closes gives the keyboard back to where it was, though the user may have gone elsewhere by it.
  const isGivenBack = before instanceof Element && isInShell(before) && !isPressing
  if (holder.kind !== 'layer' && !isGivenBack && needsKeys(taker, isPressing))
    follow({ type: 'user went', to: placeOf(taker) })
  settleKeyboard()
}

function followLoss({ target, relatedTarget }: FocusEvent): void {
  if (relatedTarget) return
  const loser = target as Element
  setTimeout(() => {
    const isThere = loser.checkVisibility({ visibilityProperty: true }) && !loser.matches(':disabled')
    // Else it was left on purpose: Tab leads out of the page and in again, and a site gives way to a command.
    if (!isThere || isInShell(loser)) settleKeyboard()
  })
}

function settle(): void {
  isSettling = false
  if (isPressing || holder.kind === 'layer') return
  const { activeElement } = document
  if (!isDecided && activeElement && !isInPage(activeElement)) return
  isDecided = false
  if (holder.kind === 'beside' && !needsKeys(activeElement, activeElement === pressed))
    follow({ type: 'place lost', frontLeafId: frontLeafId(shell.getState()) })
  if (holder.kind !== 'leaf') return
  const { leafId } = holder
  const kind = leafKindOf(shell.getState(), leafId)
  if (hasSurfaceKeyboard(leafId) || kind?.hasKeyboardOutside?.(leafId)) return
  const focus = kind?.focus ?? focusFirstControl
  focus(leafId, () => holder.kind === 'leaf' && holder.leafId === leafId)
}

function placeOf(element: Element): KeyboardHolder {
  const leaf = element.closest<HTMLElement>(LEAF)
  return leaf ? { kind: 'leaf', leafId: leaf.dataset.workbenchLeafId! } : BESIDE
}

/**
 * A press on a button, or on an empty spot, leaves the keyboard to the view that has it: what is typed right after it
 * arrives, and a menu or dialog that the button opens gives it back there. Fields of a toolbar are left by it.
 */
function keepFromButtons(press: MouseEvent): void {
  const isElsewhere = press.target instanceof Element && !needsPress(press.target)
  if (isElsewhere && document.activeElement?.matches(`${LEAF} :not(input)`)) press.preventDefault()
}

function hasSurfaceKeyboard(leafId: string): boolean {
  const { activeElement } = document
  return (
    needsKeys(activeElement, activeElement === pressed) && surfaceOf(leafId)?.contains(activeElement) === true
  )
}

function focusFirstControl(leafId: string): void {
  const surface = surfaceOf(leafId)
  if (!surface) return
  const control = surface.querySelector<HTMLElement>(CONTROLS)
  if (!control) surface.tabIndex = -1
  ;(control ?? surface).focus({ preventScroll: true })
}

function surfaceOf(leafId: string): HTMLElement | null {
  return document.querySelector(`[data-workbench-leaf-id="${CSS.escape(leafId)}"]`)
}
