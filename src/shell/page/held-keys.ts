import type { HeldReport } from './frame-report'
import { modifierBits } from './modifier-bits'

declare global {
  /** An agent presses these keys. */
  var expectAgentsKeys: (keys: string[]) => void
  /**
   * From now on the document holds back every key that the user presses, and lets those through that are typed again.
   * False while they compose a letter or word of several keys.
   */
  var holdKeys: (typedAgain: string[]) => boolean
  /** Lets the user's keys through again, unless the shell has not heard of all that were held. */
  var releaseKeys: (heard: Record<string, number>) => boolean
}

/** The next word usually follows at once. */
const COMPOSING_PAUSE_MS = 1000

const COMPOSITION_EVENTS = ['compositionstart', 'compositionend'] as const

let agentsKeys: string[] = []
let typedAgain: string[] | undefined
const agentEvents = new WeakSet<Event>()

/** An agent's key is the page's alone. */
export function isAgentsKey(event: Event): boolean {
  return agentEvents.has(event)
}

/** Has to come before all other listeners. */
export function watchHeldKeys(report: (message: HeldReport) => void): void {
  // Sites without encryption have no better source of names.
  const ownName = String(Math.random())
  let count = 0
  let time = 0
  let isComposing = false
  let composedAt = Number.NEGATIVE_INFINITY

  globalThis.expectAgentsKeys = keys => {
    agentsKeys = keys
  }
  globalThis.holdKeys = keys => {
    typedAgain = keys
    return !isComposing && performance.now() - composedAt > COMPOSING_PAUSE_MS
  }
  globalThis.releaseKeys = heard => {
    if (count === (heard[ownName] ?? 0)) typedAgain = undefined
    return typedAgain === undefined
  }

  for (const type of ['keydown', 'keyup'] as const) {
    addEventListener(type, event => decide(type, event), { capture: true, passive: false })
  }
  for (const type of COMPOSITION_EVENTS) addEventListener(type, followComposition, true)

  function followComposition({ type }: Event): void {
    isComposing = type === 'compositionstart'
    composedAt = performance.now()
  }

  function decide(type: 'keydown' | 'keyup', event: KeyboardEvent): void {
    if (!event.isTrusted) return
    // The shell has sent it: none of the user's own is so old.
    if (event.timeStamp === 0) {
      const name = `${type} ${event.key}`
      if (agentsKeys.includes(name)) agentEvents.add(event)
      else if (typedAgain && !typedAgain.includes(name)) drop(event)
      return
    }
    // What draws its text itself hears of compositions alone. A listener counts once, however often it is added.
    const [target] = event.composedPath()
    const context = target instanceof HTMLElement && target.editContext
    if (context) for (const name of COMPOSITION_EVENTS) context.addEventListener(name, followComposition)
    if (type === 'keydown' && !event.isComposing) isComposing = event.key === 'Dead'
    if (event.key === 'Process') composedAt = performance.now()
    // An input method has these already, and what it makes of them comes by itself.
    if (!typedAgain || event.key === 'Process' || event.key === 'Dead') return
    drop(event)
    const { key, code, keyCode, location, repeat } = event
    // Two keys of one document can be too close for the clock.
    time = Math.max(time, wallTimeOf(event))
    count += 1
    report({
      type: 'held',
      document: ownName,
      count,
      key: { type, key, code, keyCode, location, repeat, time, modifiers: modifierBits(event) },
    })
  }
}

function drop(event: Event): void {
  event.preventDefault()
  event.stopImmediatePropagation()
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
