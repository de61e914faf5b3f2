import { isModifierKey } from '../../domain/shortcuts/command-stroke'
import { focusedElement, isPlaceOfSite } from './focused-frame'
import type { HeardCounts, HeldReport, KeyboardLoan } from './frame-report'
import { modifierBits } from './modifier-bits'
import { isSentToSite, isTypedAgain, wallTimeOf } from './wall-time'

declare global {
  /**
   * An agent gives this input: keys by their events and names, texts as "text", and presses as "press", or as "press for
   * files" when it has some for the site.
   */
  var expectAgentsInput: (input: string[]) => void
  /** The same for a field, which takes it in this order alone. False for what is none: a list may take keys unheard. */
  var takeAgentsInput: (input: string[]) => boolean
  /** How much of it has come here. */
  var countAgentsInput: () => number
  /** The user has pressed something here or in a frame, which ends what an agent types. */
  var endAgentsTyping: () => void
  /** The shell hears of that press later than the document. */
  var hasAgentsTypingEnded: () => boolean
  /**
   * From now on, or since the time given, the document holds back every key that the user presses, and lets those through
   * that are typed again. False while they compose a letter or word of several keys.
   */
  var holdKeys: (typedAgain: string[], since?: number) => boolean
  /** Does so from a stroke on that leads elsewhere. The shell has to know what is answered before it can end that. */
  var holdAfterStroke: () => HeardCounts
  /** What the document lets through while it holds keys, or one around it does. */
  var keysLetThrough: () => readonly string[] | undefined
  /** What the page has its user's keyboard for at present. Each document knows it from the start. */
  var keyboardLoan: KeyboardLoan | undefined
  /** Whether an agent gives keys or text to the page. */
  var isAgentTyping: () => boolean
  /** A frame's first document may be gone before the shell can hear it, so the one around it tells. */
  var tellHeld: (message: HeldReport) => void
  /** Lets the user's keys through again, unless the shell has still to hear of some, or only of a stroke before them. */
  var releaseKeys: (heard: HeardCounts, isLate?: boolean) => boolean
}

/** For so long Chromium lets a site do what it was pressed for. */
const PRESS_LASTS_MS = 5000

/** The next word usually follows at once. */
const COMPOSING_PAUSE_MS = 1000

const LATEST_KEY_MS = 5000

const COMPOSITION_EVENTS = ['compositionstart', 'compositionend'] as const

let agentsInput: string[] = []
let heardInput = 0
let isInOrder = false
let hasUserPressed = false
let typedAgain: string[] | undefined
let heldSince = 0
const agentEvents = new WeakSet<Event>()
let agentActedAt = Number.NEGATIVE_INFINITY

/** An agent's key is the page's alone. */
export function isAgentsKey(event: Event): boolean {
  return agentEvents.has(event)
}

/** The user has not pressed anything here since. */
export function hasAgentPressed(): boolean {
  return agentsInput.length > 0 || performance.now() - agentActedAt < PRESS_LASTS_MS
}

/** Chromium lets a site ask for files only while it has the press. */
export function isForFiles(): boolean {
  return agentsInput.includes('press for files')
}

/** Has to come before all other listeners. */
export function watchHeldKeys(report: (message: HeldReport) => void): void {
  // Sites without encryption have no better source of names.
  const ownName = String(Math.random())
  const strokesName = `${ownName} strokes`
  let count = 0
  let strokes = 0
  let time = 0
  let isComposing = false
  let composedAt = Number.NEGATIVE_INFINITY
  let followed: EditContext | undefined
  let unfollow = new AbortController()
  /** The keys that the user has pressed here, and not let go of. */
  const pressed = new Set<string>()

  globalThis.expectAgentsInput = input => {
    agentsInput = input
    agentActedAt = performance.now()
    heardInput = 0
    isInOrder = false
    hasUserPressed = false
  }
  globalThis.takeAgentsInput = input => {
    globalThis.expectAgentsInput(input)
    const field = focusedElement()
    if (field.editContext) followText(field.editContext)
    isInOrder = isTextField(field)
    return isInOrder
  }
  globalThis.countAgentsInput = () => heardInput
  globalThis.endAgentsTyping = () => {
    hasUserPressed = true
    documentAround()?.endAgentsTyping()
  }
  globalThis.hasAgentsTypingEnded = () => documentAround()?.hasAgentsTypingEnded() ?? hasUserPressed
  globalThis.holdKeys = (keys, since = 0) => {
    typedAgain = keys
    heldSince = since
    return !isComposing && performance.now() - composedAt > COMPOSING_PAUSE_MS
  }
  globalThis.holdAfterStroke = () => {
    globalThis.holdKeys([])
    strokes += 1
    return { [strokesName]: strokes }
  }
  globalThis.releaseKeys = (heard, isLate) => {
    const isHeard = isLate || count === (heard[ownName] ?? 0)
    if (isHeard && strokes === (heard[strokesName] ?? 0)) typedAgain = undefined
    return typedAgain === undefined
  }
  globalThis.tellHeld = message => (documentAround()?.tellHeld ?? report)(message)
  // A frame may have come since its page was told, and have taken the focus.
  globalThis.keysLetThrough = () =>
    typedAgain ?? documentAround()?.keysLetThrough() ?? (globalThis.keyboardLoan && [])
  globalThis.isAgentTyping = () =>
    agentsInput.some(name => !name.startsWith('press')) ||
    (documentAround()?.isAgentTyping() ?? globalThis.keyboardLoan === 'typing')

  for (const type of ['keydown', 'mousedown']) addEventListener(type, hearUser, true)
  addEventListener('mousedown', hearPress, true)
  for (const type of ['keydown', 'keyup'] as const) {
    addEventListener(type, event => decide(type, event), { capture: true, passive: false })
  }
  for (const type of COMPOSITION_EVENTS) addEventListener(type, followComposition, true)
  addEventListener('beforeinput', event => event.inputType === 'insertText' && hearText(event), true)

  function hearUser(event: Event): void {
    if (event.isTrusted && agentsInput.length === 0) agentActedAt = Number.NEGATIVE_INFINITY
  }

  function hearPress(event: Event): void {
    const isAgents = agentsInput.some(name => name.startsWith('press'))
    if (event.isTrusted && !isAgents) globalThis.endAgentsTyping()
  }

  /** What draws its text itself hears of it alone. Chromium never lets go of one that has a listener. */
  function followText(context: EditContext): void {
    if (context === followed) return
    followed = context
    unfollow.abort()
    unfollow = new AbortController()
    const { signal } = unfollow
    for (const type of COMPOSITION_EVENTS) context.addEventListener(type, followComposition, { signal })
    context.addEventListener('textupdate', hearText, { signal })
  }

  function hearText(event: Event): void {
    if (event.isTrusted && agentsInput.includes('text')) hearAgent('text', event)
  }

  /** What comes after something that has gone astray is sent again with it. */
  function hearAgent(name: string, event: Event): void {
    if (globalThis.hasAgentsTypingEnded() || (isInOrder && agentsInput[heardInput] !== name)) {
      drop(event)
      return
    }
    heardInput += 1
    agentEvents.add(event)
  }

  function followComposition({ type }: Event): void {
    isComposing = type === 'compositionstart'
    composedAt = performance.now()
  }

  function decide(type: 'keydown' | 'keyup', event: KeyboardEvent): void {
    if (!event.isTrusted) return
    const letThrough = globalThis.keysLetThrough()
    const name = `${type} ${event.key}`
    const isExpected = !letThrough || letThrough.includes(name)
    // The shell has typed it again: none of the user's own is so old.
    const isOld = event.timeStamp === 0 && (isExpected || !isOlderThanDocument())
    if (isOld || isSentToSite(event)) {
      if (agentsInput.includes(name)) hearAgent(name, event)
      else if (!isExpected && isTypedAgain(event)) hold(type, event, 0)
      else if (!isExpected) drop(event)
      else if (type === 'keydown') pressed.add(event.code)
      return
    }
    const [target] = event.composedPath()
    if (target instanceof HTMLElement && target.editContext) followText(target.editContext)
    if (type === 'keydown' && !event.isComposing) isComposing = event.key === 'Dead'
    if (event.key === 'Process') composedAt = performance.now()
    // The site has nothing of a key that was pressed here and has led there, such as an Enter that answers a question.
    const hasBegunHere = pressed.delete(event.code)
    const isOwn = hasBegunHere && type === 'keyup'
    // The page has its site's key, since Chromium is still moving the keyboard.
    const isAdrift = target instanceof HTMLElement && isForSite(target, event) && !isOwn
    // An input method has these already, and what it makes of them comes by itself.
    if (!(letThrough || isAdrift) || event.key === 'Process' || event.key === 'Dead') {
      const isRest = !hasBegunHere && (type === 'keyup' || event.repeat)
      // The key has done something elsewhere, and that has led here.
      if (isRest && event.code && !isModifierKey(event.key)) drop(event)
      else if (type === 'keydown') pressed.add(event.code)
      return
    }
    const typedAt = wallTimeOf(event)
    if (typedAt < heldSince) return
    // Two keys of one document can be too close for the clock.
    time = Math.max(time, typedAt)
    hold(type, event, time)
  }

  function hold(type: 'keydown' | 'keyup', event: KeyboardEvent, time: number): void {
    drop(event)
    const { key, code, keyCode, location, repeat } = event
    const [target] = event.composedPath()
    const isForSite = target instanceof HTMLInputElement && target.matches('.shell-key-holder')
    count += 1
    globalThis.tellHeld({
      type: 'held',
      document: ownName,
      count,
      key: { type, key, code, keyCode, location, repeat, time, modifiers: modifierBits(event), isForSite },
    })
  }
}

/** The window's own strokes act at once, for a site that still loads gets the keyboard late. */
function isForSite(target: HTMLElement, { ctrlKey, metaKey }: KeyboardEvent): boolean {
  return target.localName === 'controlledframe' || (isPlaceOfSite(target) && !ctrlKey && !metaKey)
}

/** A busy page gets its keys late, and a new frame in it those from before it came, too. */
function isOlderThanDocument(): boolean {
  return performance.now() < LATEST_KEY_MS && !globalThis.isAgentTyping()
}

/** Nothing in the page itself. One of another site hears for itself. */
function documentAround(): typeof window | undefined {
  try {
    return parent !== self && 'keysLetThrough' in parent ? (parent as typeof window) : undefined
  } catch {
    return undefined
  }
}

export function isTextField(element: HTMLElement): boolean {
  if (element instanceof HTMLInputElement) return element.selectionStart !== null
  return element.localName === 'textarea' || element.isContentEditable || Boolean(element.editContext)
}

export function drop(event: Event): void {
  event.preventDefault()
  event.stopImmediatePropagation()
}
