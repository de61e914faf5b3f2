import { choiceOf } from './describe'
import { checkedState, isField, isFormField, isSensitive } from './element-tests'
import { plain } from './plain-element'

/** How the agent has left or last seen each control. What fields hold never leaves the document. */
const known = new WeakMap<Element, string>()

export function noteValues(controls: readonly Element[]): void {
  for (const control of controls) known.set(control, stateOf(control))
}

export function hasOtherValue(control: Element): boolean {
  return known.has(control) && known.get(control) !== stateOf(control)
}

/** Nothing where the user alone may know it. */
export function heldBy(element: Element): string | undefined {
  if (isSensitive(element) || !isField(element)) return undefined
  if (element instanceof HTMLSelectElement)
    return [...element.selectedOptions].map(({ index }) => index).join()
  return isFormField(element) ? element.value : (plain(element).textContent ?? '')
}

function stateOf(control: Element): string {
  return JSON.stringify([heldBy(control), checkedState(choiceOf(control))])
}
