import type { HeldReport } from './frame-report'
import { modifierBits } from './modifier-bits'

declare global {
  /**
   * From now on the document holds back every key but those that are named, in their order. False while the user
   * composes a letter of several keys.
   */
  var holdKeys: (passing: string[], by: 'agent' | 'user') => boolean
  /** Whether the user composes text here, or has done so before. */
  var inputMethodUse: () => 'now' | 'before' | 'never'
  /** Lets the user's keys through again, unless the shell has not heard of all that were held. */
  var releaseKeys: (heard: Record<string, number>) => boolean
}

/** The next word usually follows at once. */
const COMPOSING_PAUSE_MS = 1000

const COMPOSITION_EVENTS = ['compositionstart', 'compositionend'] as const

let passing: string[] | undefined
let passingOf: 'agent' | 'user' = 'user'
const agentEvents = new WeakSet<Event>()

/** An agent's key is the page's alone. */
export function isAgentsKey(event: Event): boolean {
  return agentEvents.has(event)
}

/** Has to come before all other listeners. */
export function watchHeldKeys(report: (message: HeldReport) => void): void {
  // Sites without encryption have no better source of names.
  const name = String(Math.random())
  let count = 0
  let time = 0
  let isComposing = false
  let hasComposed = false
  let composedAt = Number.NEGATIVE_INFINITY

  globalThis.holdKeys = (keys, by) => {
    passing = keys
    passingOf = by
    return inputMethodUse() !== 'now'
  }
  globalThis.inputMethodUse = () => {
    if (isComposing || performance.now() - composedAt < COMPOSING_PAUSE_MS) return 'now'
    return hasComposed ? 'before' : 'never'
  }
  globalThis.releaseKeys = heard => {
    if (count === (heard[name] ?? 0)) passing = undefined
    return passing === undefined
  }

  for (const type of ['keydown', 'keyup'] as const) {
    addEventListener(type, event => decide(type, event), { capture: true, passive: false })
  }
  for (const type of COMPOSITION_EVENTS) addEventListener(type, followComposition, true)

  function followComposition({ type }: Event): void {
    isComposing = type === 'compositionstart'
    hasComposed = true
    composedAt = performance.now()
  }

  function decide(type: 'keydown' | 'keyup', event: KeyboardEvent): void {
    if (!event.isTrusted) return
    // What draws its text itself hears of compositions alone. A listener counts once, however often it is added.
    const [target] = event.composedPath()
    const context = target instanceof HTMLElement && target.editContext
    if (context) for (const name of COMPOSITION_EVENTS) context.addEventListener(name, followComposition)
    if (type === 'keydown' && !event.isComposing) isComposing = event.key === 'Dead'
    if (event.key === 'Process') composedAt = performance.now()
    // An accent would be lost if its key was typed again.
    hasComposed ||= event.key === 'Process' || event.key === 'Dead'
    if (!passing) return
    if (passing[0] === `${type} ${event.key}`) {
      passing.shift()
      if (passingOf === 'agent') agentEvents.add(event)
      else report({ type: 'passed' })
      return
    }
    event.preventDefault()
    event.stopImmediatePropagation()
    const { key, code, keyCode, location, repeat } = event
    // Two keys of one document can be too close for the clock.
    time = Math.max(time, wallTimeOf(event))
    count += 1
    report({
      type: 'held',
      document: name,
      count,
      key: { type, key, code, keyCode, location, repeat, time, modifiers: modifierBits(event) },
    })
  }
}

/** The clocks of documents drift apart, and only their ages can be compared. */
function wallTimeOf({ timeStamp }: Event): number {
  for (;;) {
    const before = performance.now()
    const now = Date.now()
    // A busy computer may have paused between the two clocks.
    if (performance.now() - before < 1) return now - (before - timeStamp)
  }
}
