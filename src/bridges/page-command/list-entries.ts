import { cachedForCommand } from './command-cache'
import { closestComposed, composedChildren, composedParent, drawsItsText } from './element-tests'
import { isUnreadable, nameOf, textOf } from './element-text'
import { plain } from './plain-element'

const ENTRY = 'tr, li, [role="row"], [role="listitem"]'
const TEXT_MAX = 200
/** Old pages stand in a single row of a table. */
const MOST_WORDS = 30

/** The entry of each control in a list, and what stood there when the agent read of it. */
const told = new WeakMap<Element, { entry: Element; words: readonly string[] }>()

/** What stands beside a control that is in no list may change with each step that it leads to. */
export function noteEntry(control: Element): void {
  const entry = entryAround(control)
  if (entry) told.set(control, { entry, words: firstWordsOf(entry) })
  else told.delete(control)
}

/**
 * Many lists show other entries in the same elements once one has come or gone, or they are scrolled. Of what told an
 * entry from those around it, most is gone then. It is said once: some entries change all the time.
 */
export function hasOtherEntry(control: Element): boolean {
  const earlier = told.get(control)
  if (!earlier) return false
  const { entry, words } = earlier
  const present = firstWordsOf(entry)
  if (words.every(word => present.includes(word))) return false
  const others = [...(composedParent(entry)?.children ?? [])].filter(other => other !== entry)
  const around = others.map(other => plain(other).textContent).join(' ')
  const own = words.filter(word => !around.includes(word))
  const isOther = own.length === 0 || own.filter(word => present.includes(word)).length < own.length / 2
  if (isOther) told.delete(control)
  return isOther
}

/** What tells an element from others like it. */
export function readingOf(element: Element): string {
  // Around it stands the text itself.
  if (drawsItsText(element)) return nameOf(element)
  const around = entryAround(element) ?? composedParent(element) ?? element
  return textOf(around, TEXT_MAX) || nameOf(element)
}

const firstWordsOf = cachedForCommand(element => {
  const words: string[] = []
  const read = (parent: Element) => {
    for (const node of composedChildren(parent)) {
      if (words.length >= MOST_WORDS) return
      if (node instanceof Text) words.push(...(node.data.match(/\S+/g) ?? []))
      else if (node instanceof Element && !isUnreadable(node)) read(node)
    }
  }
  read(element)
  return words
})

function entryAround(element: Element): Element | undefined {
  return closestComposed(element, around => plain(around).matches(ENTRY) || isAmongLike(around, element))
}

/** Many lists are made of plain boxes, each with more in it than the control. */
function isAmongLike(around: Element, control: Element): boolean {
  const { previousElementSibling, nextElementSibling, localName, className } = plain(around)
  const isLike = (other: Element | null) =>
    other?.localName === localName &&
    other.className === className &&
    other.querySelector(control.localName) !== null
  return (
    (isLike(nextElementSibling) || isLike(previousElementSibling)) &&
    firstWordsOf(around).length > firstWordsOf(control).length
  )
}
