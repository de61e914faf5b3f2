/**
 * Knows where the keyboard of the window is, and where it is going.
 *
 * Chromium moves it between the page and a site in its own time. When a site has got it, or a press has taken it from
 * there, Chromium tells the page once more that the site is focused. What the page has focused by then loses the keyboard,
 * and nobody has it. So whatever shall have it after a site waits until the page has been told, or gets it again then.
 */
import { TYPED_LATE } from '../../../domain/typed-late'
import { askCore } from '../core-connection'
import { focusedElement, isPlaceOfSite } from '../focused-frame'
import type { HeldKey } from '../frame-report'
import { drop } from '../held-keys'
import { pressedModifiers } from '../modifier-bits'
import type { KeyboardPlace } from '../site-gate'
import { wallTimeOf } from '../wall-time'
import type { ControlledFrame } from './controlled-frame'

/** Chromium may be busy, but no keyboard must wait for ever. */
const MOVE_LIMIT_MS = 2000
const NEXT_LOOK_MS = 50
const LONGEST_HELD_MS = 20_000

/** The user has turned to something, mostly by a press. */
interface Turn {
  /** In milliseconds since 1970. */
  readonly at: number
  readonly isPress: boolean
  /** What their keys have belonged to since then. */
  to: HTMLElement
}

/** A site has the keyboard for an agent. */
interface Loan {
  readonly to: HTMLElement
  /** What the page around the site takes for focused. */
  readonly known: HTMLElement
  readonly hadFocus: boolean
}

/** Settles when the keyboard has arrived. */
let moving: Promise<void> | undefined
let moves = 0
/** What in the page it is on its way to. */
let goal: HTMLElement | undefined
/** Since when, in milliseconds since 1970. */
let goalSetAt = 0
/** The goal has had no turn yet. */
let isWaiting = false
/** The last key that has come before the keyboard. */
let earlyKey: KeyboardEvent | undefined
/** The site that has had it last. */
let lastSite: ControlledFrame | undefined
/** Nothing in the page has taken the keyboard over. It may be in a site, or in another window. */
let isPageLeft = false
/** The last one in the page itself. */
let pagePress: Turn | undefined
/** What has it in the page since then. If it was in a site, Chromium tells of that only now. */
let regained: HTMLElement | undefined
/** What the user's keys belong to. When a press brings them back from a site, Chromium has often forgotten that. */
let home: HTMLElement | undefined
/** The site that the page still takes for focused after a press has led from there to another one. */
let left: HTMLElement | undefined
let loan: Loan | undefined
/** The site in which an agent has had it last, and its user not since. */
let agentsSite: HTMLElement | undefined
/** A name that is being edited, or a menu, would end when it loses the keyboard to an agent. */
let areFocusEventsHeld = false
/** In the order of their time, which the page hears of in another one. */
let turns: Turn[] = []
/** When the keys were typed that the core is typing again. */
let typedAgainFrom: number[] = []

/** Has to come before all other listeners. */
export function followKeyboard(): void {
  const on = <
    Type extends 'focus' | 'blur' | 'focusin' | 'focusout' | 'pointerdown' | 'pointerup' | 'keydown',
  >(
    type: Type,
    listener: (event: WindowEventMap[Type]) => unknown,
  ) => addEventListener(type, listener, true)
  on('focus', event => {
    const { target, relatedTarget } = event
    const focused = focusedElement()
    if (!loan && target !== window && focused !== left && !isByAgent(event)) {
      moveHome(focused)
      // Chromium also focuses sites that their user has left.
      if (!isSite(focused)) turnTo(focused)
    }
    if (isPageLeft || regained) regained = present()
    // The page moves it by itself, too, and the user does by a press, which may be on nothing.
    if (loan || moving || isPageLeft || isSite(relatedTarget) || isByAgent(event)) follow(relatedTarget)
    isPageLeft = false
  })
  // The page itself may lose it a moment later than what has had it there.
  on('blur', ({ relatedTarget }) => (isPageLeft = !relatedTarget))
  on('blur', ({ target, relatedTarget }) => isSite(target) && !relatedTarget && follow(target))
  on('pointerdown', event => {
    pagePress = { at: wallTimeOf(event), isPress: true, to: turns.at(-1)?.to ?? usersKeyboard() }
    addTurn(pagePress)
  })
  // What is pressed may seem never to have lost it, when the page has not been told yet that a site has got it.
  on('pointerup', () => document.hasFocus() || follow(null))
  on('keydown', returnLateKey)
  on('keydown', bringEarlyKey)
  addEventListener('keydown', passEarlyKeyOn)
  for (const type of ['focus', 'blur', 'focusin', 'focusout'] as const)
    on(type, event => (areFocusEventsHeld || isByAgent(event)) && event.stopImmediatePropagation())
}

/** The core types a held key again, and its user may press elsewhere at the same moment. */
function returnLateKey(press: KeyboardEvent): void {
  const typedAt = press.isTrusted && press.timeStamp === 0 ? typedAgainFrom.shift() : undefined
  const place = typedAt && leftPlaceAt(typedAt)
  if (!place) return
  drop(press)
  giveLate(place, [new KeyboardEvent('keydown', press)])
}

/** What had the user's keys at that time; nothing if they have not pressed anything else since. */
function leftPlaceAt(time: number): HTMLElement | undefined {
  const place = placeAt(time)
  const hasPressed = turns.some(({ at, isPress }) => isPress && at > time)
  return hasPressed && place !== usersKeyboard() ? place : undefined
}

function placeAt(time: number): HTMLElement {
  return turns.findLast(({ at }) => at <= time)?.to ?? document.body
}

/** The page itself has led the user's keys there, often some time after the press that was for that. */
function turnTo(to: HTMLElement): void {
  const latest = turns.at(-1)
  // A site's keys are only kept there.
  if (latest?.to === to || to.matches('.shell-key-holder')) return
  if (latest && latest === pagePress) latest.to = to
  else addTurn({ at: Date.now(), isPress: false, to })
}

function addTurn(turn: Turn): void {
  const present = turns.findLastIndex(({ at }) => at < turn.at - LONGEST_HELD_MS)
  turns = [...turns.slice(Math.max(0, present)), turn].toSorted((one, other) => one.at - other.at)
}

/** A key that comes before the keyboard is for the same. */
function bringEarlyKey(press: KeyboardEvent): void {
  if (!goal || !lacksKeyboard(goal)) return
  focus(goal)
  if (!lacksKeyboard(goal)) earlyKey = press
}

/** From Chromium, what has the keyboard by now gets only what the key types or edits. */
function passEarlyKeyOn(press: KeyboardEvent): void {
  if (press !== earlyKey || press.defaultPrevented) return
  if (!focusedElement().dispatchEvent(new KeyboardEvent('keydown', press))) press.preventDefault()
}

/** The core has heard that the site has got the keyboard. A busy one tells so late that it may have been lent by then. */
export async function noteSite(site: ControlledFrame): Promise<void> {
  if (document.hasFocus()) await untilTold()
  if (loan || document.hasFocus()) return
  moveHome(site)
  if (turns.at(-1)?.to !== site) addTurn({ at: Date.now(), isPress: false, to: site })
  const focused = focusedElement()
  left = isSite(focused) && focused !== site ? focused : undefined
}

/** The user has pressed something in the site. What was to have the keyboard before must not get it, or keep it. */
export async function notePress(site: ControlledFrame, pressedAt: number): Promise<void> {
  addTurn({ at: pressedAt, isPress: true, to: site })
  if (!goal && document.hasFocus()) await untilTold()
  // Chromium may take the keyboard from a site for nobody after the press.
  const isLatest = pressedAt > Math.max(lastPressInPage(), goal === document.body ? 0 : goalSetAt)
  if (isLatest && !loan && (goal || document.hasFocus())) await returnToSite(site)
}

export function lastPressInPage(): number {
  return pagePress?.at ?? 0
}

/** Where the user's own keyboard is as the element sees it, wherever an agent's is. */
export function usersKeyboardFrom(element: HTMLElement): KeyboardPlace {
  const holder = usersKeyboard()
  if (isNowhere(holder)) return 'nowhere'
  let focused: Node | null = holder
  while (focused && !element.contains(focused)) {
    const root = focused.getRootNode()
    focused = root instanceof ShadowRoot ? root.host : null
  }
  return focused ? 'here' : 'elsewhere'
}

/** The frame or site that has the user's keyboard. */
export function usersFrame(): HTMLElement | undefined {
  // There is no body yet when this is asked early.
  const holder: HTMLElement | null = usersKeyboard()
  return holder?.matches('iframe, controlledframe') ? holder : undefined
}

/**
 * What had the keys typed at these times: a site, or nothing for the page itself. Null if their user has not pressed
 * anything else since.
 */
export function leftPlaces(times: number[]): (string | null)[] {
  return times.map(time => {
    const place = leftPlaceAt(time)
    return place ? (isSite(place) ? place.id : '') : null
  })
}

/** Tells of the keys that come next. */
export function typingAgain(times: number[]): void {
  typedAgainFrom = times
}

/** Gives keys to what had the keyboard when they were typed, if that can take them without it. */
export function typeLate(keys: readonly HeldKey[]): void {
  const placeOf = ({ time }: HeldKey) => placeAt(time)
  const presses = keys.filter(({ type }) => type === 'keydown')
  const pressOf = (key: HeldKey) =>
    new KeyboardEvent(key.type, { ...key, ...pressedModifiers(key.modifiers) })
  for (const [place, typed] of Map.groupBy(presses, placeOf)) giveLate(place, typed.map(pressOf))
}

function giveLate(place: HTMLElement, presses: KeyboardEvent[]): void {
  place.dispatchEvent(new CustomEvent(TYPED_LATE, { detail: presses }))
}

/** The site that has the user's keyboard, be it for what stands above its page. */
export function usersSite(): HTMLElement | undefined {
  const sites = [...document.querySelectorAll<HTMLElement>('.shell-site')]
  return sites.find(site => usersKeyboardFrom(site) === 'here')
}

/** Whether a site may get the user's keyboard. It stays with what they have turned to since that was asked for. */
export function isFreeForSite(): boolean {
  const holder = usersKeyboard()
  // The page may have put it where the site stands.
  const isInPlace = holder.style.anchorName !== ''
  return isInPlace || !holder.isConnected || holder.matches('body, controlledframe')
}

/** Moves the user's own keyboard, and leaves an agent's where it is. */
export async function giveUsersKeyboard(to: HTMLElement): Promise<void> {
  const isLent = loan !== undefined && present() === loan.to
  moveHome(to)
  turnTo(to)
  if (!isLent) await move(to)
}

/** Settles when the site has the keyboard where its user has left it, which may be in one of its frames. */
export async function returnToSite(site: HTMLElement): Promise<void> {
  const hasBeenAway = focusedElement() !== site
  await giveUsersKeyboard(site)
  if (hasBeenAway && focusedElement() === site) await askCore('shell:return-to-frame', site.id)
}

/** Settles when something has the keyboard, and keys reach it. */
export async function keyboardArrived(): Promise<void> {
  for (const end = performance.now() + MOVE_LIMIT_MS; performance.now() < end; await pause(NEXT_LOOK_MS)) {
    await moving
    if (!isNowhere(usersKeyboard())) return
  }
}

function isNowhere(holder: HTMLElement): boolean {
  return holder === document.body || isPlaceOfSite(holder)
}

/**
 * Takes the keyboard from a site for something that stands above it for a while, such as a menu. The answer returns it,
 * and settles when keys reach the site again.
 */
export function takeFromSite(element: HTMLElement): () => Promise<void> {
  const holder = usersKeyboard()
  const site = holder === document.body ? home : holder
  if (!site || !isSite(site)) return async () => {}
  void giveUsersKeyboard(element)
  return async () => {
    if (isFreeForSite()) await returnToSite(site)
  }
}

/** The user may take it away by a press, and gets it back there. */
export async function lendKeyboard(site: HTMLElement, areKeysAdrift: boolean): Promise<void> {
  if (areKeysAdrift && focusedElement() === site) left = site
  home = usersKeyboard()
  agentsSite = site
  if (focusedElement() === site && site !== left && !goal) return
  loan = { known: home, hadFocus: document.hasFocus(), ...loan, to: site }
  areFocusEventsHeld = true
  await move(site)
}

export async function returnKeyboard(site: HTMLElement): Promise<void> {
  if (home === site) {
    // The agent's last key may be leading out of it.
    await untilTold()
    agentsSite = undefined
  }
  if (loan?.to !== site) return
  const { known, hadFocus } = loan
  const isStillLent = present() === site
  home = usersKeyboard()
  loan = undefined
  if (isStillLent && focusedElement() !== home) {
    await move(home)
    // The events come only when the page has the keyboard again.
    if (hadFocus) await untilPageHasFocus()
  }
  areFocusEventsHeld = false
  if (home !== known) tellOfMove(known, home)
}

/** What has the keyboard. An agent's site may lose it to nobody, as when it is hidden, or by Tab to the edge beside it. */
function present(): HTMLElement {
  const focused = focusedElement()
  if (loan && focused === document.body) return loan.to
  return isAgentsEdge(focused) ? (loan?.to ?? home!) : focused
}

function usersKeyboard(): HTMLElement {
  const focused = present()
  if (!isSite(focused)) return focused
  return goal ?? (focused === loan?.to || focused === left ? home! : focused)
}

function moveHome(to: HTMLElement): void {
  home = to
  if (to !== left) left = undefined
  if (to === agentsSite) agentsSite = undefined
}

/** An agent's Tab has led out of its site, or that is being undone. Chromium may tell of it long after the loan. */
function isByAgent({ target, relatedTarget }: FocusEvent): boolean {
  return isAgentsEdge(target) || isAgentsEdge(relatedTarget)
}

function isAgentsEdge(place: EventTarget | null): boolean {
  if (!(place instanceof HTMLElement) || !place.matches('.shell-site-edge')) return false
  return place.parentElement === agentsSite?.parentElement
}

function follow(from: EventTarget | null): void {
  if (isSite(from)) lastSite = from
  const taker = present()
  if (focusedElement() === taker && (isSite(taker) || taker === goal)) return
  // The user gets the keyboard there afterwards, and nothing of what the agent types.
  if (loan && taker !== document.body && taker !== loan.to) home = taker
  void move(loan?.to ?? taker)
}

/** Settles when the keyboard is there, or wherever it has been sent meanwhile. */
function move(to: HTMLElement): Promise<void> {
  moves += 1
  goal = isSite(to) ? undefined : to
  goalSetAt = Date.now()
  if (isSite(to)) lastSite = to
  isWaiting = goal !== undefined && moving !== undefined && focusedElement() !== to
  if (!isWaiting) focus(to)
  moving ??= settle().finally(() => {
    moving = undefined
  })
  return moving
}

async function settle(): Promise<void> {
  for (let settled = 0; settled !== moves; ) {
    settled = moves
    await untilTold()
    if (!goal || !lacksKeyboard(goal)) continue
    focus(goal)
    // What has gone meanwhile can't take it.
    if (focusedElement() !== document.body) moves += 1
  }
  goal = undefined
  regained = undefined
}

/** It still waits for it, or Chromium has taken it from there for a site, which may not have it either. */
function lacksKeyboard(owner: HTMLElement): boolean {
  const focused = present()
  return isWaiting || isSite(focused) || (owner === regained && focused === document.body)
}

function focus(to: HTMLElement): void {
  isWaiting = false
  const seemsFocused = to === left
  left = undefined
  if (seemsFocused) to.blur()
  to.focus({ preventScroll: true })
  const focused = focusedElement()
  // It may be the body, or have gone.
  if (!isSite(to) && focused !== to && focused.matches('controlledframe, .shell-site-edge')) focused.blur()
}

/** Any answer of Chromium's comes after all that it has had to tell. An element that has gone gets none. */
async function untilTold(): Promise<void> {
  const site = lastSite?.isConnected
    ? lastSite
    : document.querySelector<ControlledFrame>('.shell-site.is-shown > controlledframe')
  const answered = site?.getZoom().then(
    () => true,
    () => true,
  )
  for (const end = performance.now() + MOVE_LIMIT_MS; site?.isConnected && performance.now() < end; )
    if (await Promise.race([answered, pause(NEXT_LOOK_MS)])) return
}

async function untilPageHasFocus(): Promise<void> {
  for (const end = performance.now() + MOVE_LIMIT_MS; performance.now() < end; await pause(0))
    if (document.hasFocus()) return
}

function pause(ms: number): Promise<void> {
  return new Promise(resolve => setTimeout(resolve, ms))
}

export function isSite(target: EventTarget | null): target is ControlledFrame {
  return target instanceof HTMLElement && target.localName === 'controlledframe'
}

function tellOfMove(from: HTMLElement, to: HTMLElement): void {
  for (const [element, type, relatedTarget] of [
    [from, 'blur', to],
    [from, 'focusout', to],
    [to, 'focus', from],
    [to, 'focusin', from],
  ] as const) {
    element.dispatchEvent(
      new FocusEvent(type, { relatedTarget, bubbles: type === 'focusin' || type === 'focusout' }),
    )
  }
}
