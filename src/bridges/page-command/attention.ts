/*
 * Gathers short lines about what on a page needs notice first. Open dialogs lead the list; then
 * each notable element found by the walk is tried as a message, a mistake, a progress bar and a
 * busy region, and may give several lines or none. Elements that are not rendered give none.
 * Refused fields are remembered between calls, because the `invalid` event has long passed when
 * the page is read.
 */
import { quoted } from '../../domain/prompts/quoted'
import { reference } from './document-state'
import { composedContains, isField, isFormField, isRendered } from './element-tests'
import { descriptionOf, nameOf, shownTextOf } from './element-text'
import { attributeOf, plain } from './plain-element'
import type { Region } from './regions'
import type { Walk } from './walk'

const TEXT_MAX = 120

/** Fields at which the page has stopped its user, whom Chromium tells why beside the one with the focus. */
const refused = new WeakSet<EventTarget>()

/**
 * Only the field is kept, and weakly, so one that the page drops can be collected.
 */
export function noteRefusal({ target }: Event): void {
  if (target) refused.add(target)
}

export interface Dialog {
  root: Element
  /** Of its first region. */
  ref: string
  name: string
}

/** What a reader should know before anything else: dialogs, alerts, mistakes, and what still goes on. */
export function attentionItems(
  { notable }: Walk,
  regions: readonly Region[],
  dialogs: readonly Dialog[],
): string[] {
  const items = dialogs.map(({ name, ref }) =>
    ['dialog', ...(name ? [quoted(name)] : []), ref, '(expanded below)'].join(' '),
  )
  for (const element of notable) {
    const found = [
      messageOf(element),
      mistakeIn(element),
      progressOf(element, dialogs),
      busyRegion(element, regions),
    ]
    items.push(...found.filter(item => item !== undefined))
  }
  return items
}

function messageOf(element: Element): string | undefined {
  const role = attributeOf(element, 'role') ?? ''
  if (!['alert', 'status', 'log'].includes(role) || !isRendered(element)) return undefined
  const text = shownTextOf(element, TEXT_MAX)
  return text ? `${role} ${quoted(text)}` : undefined
}

function mistakeIn(element: Element): string | undefined {
  const refusal = refusalOf(element)
  const isMarked = refusal !== undefined || attributeOf(element, 'aria-invalid') === 'true'
  if (!isMarked || !isField(element) || !isRendered(element)) return undefined
  // An empty description also falls back to the name of the fault. A field marked by
  // `aria-invalid` alone may end up with an empty one.
  const description = descriptionOf(element, 'aria-errormessage', 'aria-describedby') || (refusal ?? '')
  return `invalid ${reference(element)} ${quoted(nameOf(element))} — ${quoted(description)}`
}

/** Why Chromium does not send a form. Its own sentence, which no picture shows, may repeat what the field holds. */
function refusalOf(element: Element): string | undefined {
  if (!isFormField(element)) return undefined
  // An old refusal counts only while the field keeps the focus and is still invalid.
  const isRefused = refused.has(element) && element.matches(':focus:invalid')
  if (!isRefused && !element.matches(':user-invalid')) return undefined
  const { validity, validationMessage } = element
  if (validity.customError) return validationMessage
  // The flags are getters on the prototype, which `for in` reaches and `Object.keys` would not.
  // The result is a name such as `valueMissing`; `valid` itself is false whenever a fault is set.
  for (const fault in validity) if (validity[fault as keyof ValidityState]) return fault
  return undefined
}

function progressOf(element: Element, dialogs: readonly Dialog[]): string | undefined {
  const isBar = attributeOf(element, 'role') === 'progressbar'
  if ((!isBar && element.localName !== 'progress') || !isRendered(element)) return undefined
  const hasValue = plain(element).hasAttribute('aria-valuenow') || plain(element).hasAttribute('value')
  // A bar with a value may be a lasting part of the page, so it is told only within a dialog or a
  // live region.
  const isNews =
    !hasValue ||
    dialogs.some(({ root }) => composedContains(root, element)) ||
    plain(element).closest('[aria-live], [role=status]') !== null
  if (!isNews) return undefined
  const value = ['aria-valuetext', 'aria-valuenow', 'value']
    .map(name => attributeOf(element, name))
    .find(Boolean)
  const most = attributeOf(element, 'aria-valuemax')
  // ARIA lets a bar without a stated maximum end at 100, so a value of 40 reads "40%". With a
  // maximum of 8, a value of 3 stays "3".
  const isPercentage = most === '100' || (isBar && most === null)
  const state = value ? ` ${quoted(value + (isPercentage ? '%' : ''))}` : ' (in progress)'
  return `progress ${reference(element)} ${quoted(nameOf(element))}${state}`
}

function busyRegion(element: Element, regions: readonly Region[]): string | undefined {
  if (attributeOf(element, 'aria-busy') !== 'true' || !isRendered(element)) return undefined
  const region = regions.find(({ root }) => root === element)
  // Only an element that is itself the root of a region is told, since the line needs that
  // region's reference.
  return region && `busy ${region.summary.ref}`
}
