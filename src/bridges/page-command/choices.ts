import type { PageCommand } from '../../domain/browser-automation/page-command'
import { REFERENCE_EXPIRED } from '../../domain/browser-automation/page-observation'
import { quoted } from '../../domain/prompts/quoted'
import { announceChange } from '../announce-change'
import { connectedElement, resolve } from './document-state'
import { checkedState, composedContains, composedParent, isBox, isRendered, labelled } from './element-tests'
import { relatedElements, withSingleSpaces } from './element-text'
import { entryNotes, standsForOther } from './list-entries'
import { collect } from './observe'
import { attributeOf } from './plain-element'
import { NOT_AVAILABLE, usableElement } from './press-target'
import { rolesOf } from './walk'

const CHECKABLE = ['checkbox', 'radio', 'switch', 'menuitemcheckbox', 'menuitemradio']
/** What lists, trees and menus offer. */
const CHOOSABLE = ['option', 'treeitem', 'menuitem', 'menuitemcheckbox', 'menuitemradio']
const LISTED_OPTIONS = 10

export function checkState({ ref }: PageCommand): boolean | 'mixed' {
  const named = resolve(ref)
  // Many lists put what is done elsewhere, and show the next entry there.
  if (standsForOther(named)) throw new Error(REFERENCE_EXPIRED)
  const element = labelled(named)
  if (!isBox(element) && !rolesOf(element).some(role => CHECKABLE.includes(role))) {
    throw new Error('Choose a checkbox, radio or switch.')
  }
  const state = checkedState(element)
  return state === 'mixed' ? 'mixed' : state === 'true'
}

/** A list of Chromium's own is set at once. Of any other the option to press is found, once it is open. */
export function selectOption(command: PageCommand): object {
  const { ref, option, prepare } = command
  const element = labelled(usableElement(ref))
  const isNative = element instanceof HTMLSelectElement
  // What a page draws in its place may not follow it.
  const isReplaced = isNative && getComputedStyle(element).pointerEvents === 'none'
  if (!isRendered(element) || isReplaced) throw new Error(NOT_AVAILABLE)
  const wanted = withSingleSpaces(String(option))
  if (isNative) return chooseNative(element, wanted)
  const isCombobox =
    rolesOf(element).includes('combobox') || attributeOf(element, 'aria-haspopup') === 'listbox'
  if (!isCombobox && !rolesOf(element).includes('listbox')) {
    throw new Error('Choose a select, combobox or listbox.')
  }
  if (prepare) return { open: isCombobox && element.getAttribute('aria-expanded') !== 'true' }

  const controlled = relatedElements(element, 'aria-controls')
  const popups = controlled.length > 0 ? controlled : relatedElements(element, 'aria-owns')
  if (popups.length === 0 && !isCombobox) popups.push(element)
  // Some lists are heard only by screen readers, and drawn beside that once more.
  const isUnseen = popups.length > 0 && !popups.some(isRendered)
  if (isUnseen) popups.splice(0, popups.length, ...popups.map(popup => composedParent(popup) ?? popup))
  const options = collect(command).elements.filter(({ ref, tag, role, clickable }) => {
    if (!CHOOSABLE.includes(role ?? tag) && !(isUnseen && clickable)) return false
    const option = connectedElement(ref)
    if (!option || !isRendered(option)) return false
    return popups.length === 0 || popups.some(popup => composedContains(popup, option))
  })
  const named = matching(options, wanted, ({ name }) => name)
  const [chosen] = named
  if (!chosen) throw notFound(options.map(({ name }) => name))
  if (named.length > 1) {
    const refs = named.map(({ ref }) => ref).join(', ')
    throw new Error(`Several options are called so. Click the one that you mean: ${refs}`)
  }
  // It is named by what it shows now, whatever the agent has read there before.
  entryNotes(options.map(({ ref }) => resolve(ref)))(resolve(chosen.ref))
  // In a list of several, another press would take it back.
  const allowsSeveral = popups.some(popup => attributeOf(popup, 'aria-multiselectable') === 'true')
  const isChosen = allowsSeveral
    ? chosen.selected === 'true'
    : chosen.role === 'menuitemcheckbox' && chosen.checked === 'true'
  return { ref: chosen.ref, name: chosen.name, isChosen }
}

function chooseNative(list: HTMLSelectElement, wanted: string): object {
  const options = [...list.options]
  // An agent reads what they are called. The value of one may be the name of another.
  const named = matching(options, wanted, ({ label }) => label)
  const names = [...new Set(named.map(nameInGroup))]
  if (names.length > 1) throw new Error(`Several options are called so. Name one as ${listed(names)}`)
  const [option] = [
    ...named,
    ...matching(options, wanted, nameInGroup),
    ...matching(options, wanted, ({ value }) => value),
  ]
  if (!option) throw notFound(options.map(nameInGroup))
  if (option.matches(':disabled')) throw new Error('Option is disabled.')
  // Others may have the same value.
  if (list.multiple) option.selected = true
  else list.selectedIndex = option.index
  announceChange(list)
  return { native: true, name: option.label }
}

function nameInGroup({ label, parentElement }: HTMLOptionElement): string {
  return parentElement instanceof HTMLOptGroupElement ? `${parentElement.label} ${label}` : label
}

/** The same letters come before the same word. */
function matching<Option>(
  options: readonly Option[],
  wanted: string,
  textOf: (option: Option) => string,
): readonly Option[] {
  const read = (option: Option) => withSingleSpaces(textOf(option))
  const same = options.filter(option => read(option) === wanted)
  return same.length > 0
    ? same
    : options.filter(option => read(option).toLowerCase() === wanted.toLowerCase())
}

function notFound(names: readonly string[]): Error {
  if (names.length === 0) {
    return new Error('The list is empty. Some lists fill once a part of the name is in their field.')
  }
  return new Error(`Option not found. The page offers: ${listed(names)}`)
}

function listed(names: readonly string[]): string {
  return names
    .slice(0, LISTED_OPTIONS)
    .map(name => quoted(withSingleSpaces(name)))
    .join(', ')
}
