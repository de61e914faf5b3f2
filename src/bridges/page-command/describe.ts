/*
 * Turns one element into the record by which an agent knows it: reference, name, centre, states.
 * The tests and texts come from the neighbouring modules, and the page-wide facts from the caller.
 * What a field holds stays out, save for its length. Taking a reference may store a new one in the
 * document state, so beginDocumentState has to run first.
 */
import type { BrowserElementDescriptor } from '../../domain/browser-automation/page-observation'
import { plainWord } from '../../domain/prompts/quoted'
import { reference } from './document-state'
import {
  boxOf,
  checkedState,
  isBox,
  isDisabled,
  isEditingHost,
  isField,
  isFileInput,
  isFormField,
  isRendered,
  isSensitive,
  labelled,
} from './element-tests'
import { linkHint, nameOf } from './element-text'
import { attributeOf, plain } from './plain-element'

/** What the observation knows of an element beyond the element itself. */
export interface Surroundings {
  clickable: ReadonlySet<Element>
  focused: Element | undefined
  regionOf: ReadonlyMap<Element, string>
}

export function describe(element: Element, around: Surroundings): BrowserElementDescriptor {
  const attribute = (name: string) => attributeOf(element, name) ?? undefined
  const word = (name: string) => plainWord(attributeOf(element, name))
  const input = element instanceof HTMLInputElement ? element : undefined
  // For a label with a hidden box, only checked and disabled come from that box; reference, name
  // and position stay those of the label.
  const choice = choiceOf(element)
  const isSecret = isSensitive(element)
  const { x, y, width, height } = boxOf(element)
  // Touching an edge counts as outside: x = -50 with width 50 ends at 0 and is offscreen, with
  // width 51 it is not.
  const isOffscreen = x + width <= 0 || y + height <= 0 || x >= innerWidth || y >= innerHeight
  const descriptor: BrowserElementDescriptor = {
    ref: reference(element),
    tag: plain(element).localName,
    role: word('role') ?? null,
    name: nameOf(element) || linkHint(element),
    connected: plain(element).isConnected,
    x: Math.round(x + width / 2),
    y: Math.round(y + height / 2),
    checked: plainWord(checkedState(choice)),
    expanded: word('aria-expanded') ?? openState(element),
    selected: word('aria-selected'),
    type: input?.type,
    region: around.regionOf.get(element),
  }
  // From here on a flag is set only when it holds, so a missing one means no.
  if (around.clickable.has(element)) descriptor.clickable = true
  if (isEditingHost(element)) descriptor.editable = true
  if (isFileInput(element)) {
    descriptor.accept = attribute('accept') ?? ''
    if (element.multiple) descriptor.multiple = true
    if (!isRendered(element)) descriptor.hidden = true
  }
  if (isDisabled(choice)) descriptor.disabled = true
  if (isSecret) descriptor.sensitive = true
  if (element === around.focused) descriptor.focused = true
  if (isOffscreen) descriptor.offscreen = true
  if (isField(element)) {
    // A secret field does not even tell its length.
    if (isFormField(element) && element.localName !== 'select' && !isSecret) {
      descriptor.valueLength = element.value.length
    }
  } else descriptor.value = attribute('aria-valuetext') ?? attribute('aria-valuenow')
  return descriptor
}

/** What lies over the page, such as the list of a field, is in no picture. */
function openState(element: Element): string | undefined {
  // A closed field yields undefined, not 'false'.
  return isFormField(element) && plain(element).matches(':open') ? 'true' : undefined
}

/** Many pages hide a box and draw another in its label, which then has to tell the state. */
export function choiceOf(element: Element): Element {
  const field = labelled(element)
  // A box that is drawn speaks for itself, so its label stays the choice.
  return isBox(field) && !isRendered(field) ? field : element
}
