import { cachedForCommand } from './command-cache'
import { closestComposed, composedChildren, composedParent, drawsItsText } from './element-tests'
import { isUnreadable, nameOf, textOf } from './element-text'
import { plain } from './plain-element'

const ENTRY = 'tr, li, [role="row"], [role="listitem"]'
const TEXT_MAX = 200
/** Old pages stand in a single row of a table. */
const MOST_WORDS = 30
const MOST_NEIGHBOURS = 10

/** The entry of each control in a list, and what stood there when the agent read of it. */
const told = new WeakMap<Element, { entry: Element; text: string; own: readonly string[] }>()

/** What stands beside a control that is in no list may change with each step that it leads to. */
export function noteEntry(control: Element): void {
  const entry = entryAround(control)
  if (entry) told.set(control, { entry, text: firstWordsOf(entry).join(' '), own: ownWordsOf(entry) })
  else told.delete(control)
}

/**
 * Many lists show other entries in the same elements once one has come or gone, or they are scrolled. Of what told an
 * entry from those around it, most is gone then. But an entry may keep its name while its numbers change all the time.
 * It is said once: some change as a whole.
 */
export function hasOtherEntry(control: Element): boolean {
  const earlier = told.get(control)
  if (!earlier || earlier.text === firstWordsOf(earlier.entry).join(' ')) return false
  const own = ownWordsOf(earlier.entry)
  const kept = earlier.own.filter(word => own.includes(word))
  const names = earlier.own.filter(isName)
  const isMostlySame = kept.length >= Math.min(earlier.own.length, own.length) / 2
  const hasSameName = names.length > 0 && names.every(word => kept.includes(word))
  const isOther = kept.length === 0 || !(isMostlySame || hasSameName)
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

/** What no other entry near it has. A number may be the name of one and an amount in the next: its place counts, too. */
const ownWordsOf = cachedForCommand(entry => {
  const around = neighboursOf(entry).map(wordsWithPlaces)
  return [...wordsWithPlaces(entry)].filter(word => !around.some(words => words.has(word)))
})

const wordsWithPlaces = cachedForCommand(
  entry => new Set(firstWordsOf(entry).map((word, at) => (isName(word) ? word : `${at} ${word}`))),
)

function isName(word: string): boolean {
  return /\p{L}/u.test(word)
}

function neighboursOf(entry: Element): Element[] {
  const found: Element[] = []
  for (const side of ['previousElementSibling', 'nextElementSibling'] as const) {
    let other = plain(entry)[side]
    for (let count = 0; other && count < MOST_NEIGHBOURS; count++) {
      found.push(other)
      other = plain(other)[side]
    }
  }
  return found
}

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
