import { forgetFindings } from './command-cache'
import { composedContains, elementAt } from './element-tests'
import { nameOf } from './element-text'
import { hasOtherEntry, stepsToEntry, textAround } from './list-entries'

interface Aim {
  x: number
  y: number
  element: Element
  /** Where it stood. */
  top: number
  left: number
  /** What lies there on top, which may be drawn for the element. */
  hit: Element | null
  /** How far around that its entry reaches, and what it says. */
  steps: number
  reading: string
  isMissed?: boolean
}

const PRESS_EVENTS = `pointerdown mousedown pointerup mouseup click auxclick contextmenu dblclick`.split(' ')
/** The pointer stays where it is when its target has moved by less. */
const FARTHEST_MOVE = 3

let aim: Aim | undefined

/**
 * The press comes a moment later, or seconds while the user composes a word. What has taken the element's place by then,
 * as in a list that goes on by itself, hears nothing of it.
 */
export function aimAt(element: Element, x: number, y: number): void {
  const hit = elementAt(x, y)
  const steps = hit ? stepsToEntry(element, hit) : 0
  const { top, left } = element.getBoundingClientRect()
  aim = { x, y, element, top, left, hit, steps, reading: signOf(hit, steps) }
}

export function forgetAim(): void {
  aim = undefined
  for (const type of PRESS_EVENTS) addEventListener(type, keepFromOthers, true)
}

export function hasMissed(): boolean {
  return aim?.isMissed === true
}

function keepFromOthers(event: Event): void {
  const { clientX, clientY } = event as MouseEvent
  if (!aim || !event.isTrusted) return
  if (Math.max(Math.abs(clientX - aim.x), Math.abs(clientY - aim.y)) > FARTHEST_MOVE) return
  aim.isMissed ??= !isMeant(elementAt(clientX, clientY), aim)
  aim.isMissed ||= event.type === 'click' && hasEscaped(event, aim)
  if (!aim.isMissed) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Many fields fold up their messages when they are left. What is below moves, and only the page around it is clicked. */
function hasEscaped(click: Event, { element, top, left }: Aim): boolean {
  const [clicked] = click.composedPath()
  const present = element.getBoundingClientRect()
  const hasMoved = Math.max(Math.abs(present.top - top), Math.abs(present.left - left)) > FARTHEST_MOVE
  return hasMoved && clicked !== element && clicked instanceof Element && composedContains(clicked, element)
}

function isMeant(hit: Element | null, { element, hit: earlier, steps, reading }: Aim): boolean {
  if (!hit) return false
  const isThere = hit === earlier || composedContains(element, hit)
  // Many pages draw the same anew every few seconds.
  const isSame = isThere ? !hasOtherEntry(element) : signOf(hit, steps) === reading
  forgetFindings()
  return isSame
}

function signOf(hit: Element | null, steps: number): string {
  return hit ? `${nameOf(hit)} ${textAround(hit, steps)}` : ''
}
