import { cachedForCommand } from './command-cache'
import {
  closestComposed,
  composedChildren,
  composedContains,
  composedParent,
  drawsItsText,
  isField,
  isSensitive,
} from './element-tests'
import { isUnreadable, nameOf, textOf } from './element-text'
import { attributeOf, plain } from './plain-element'

const ENTRY = 'tr, li, [role="row"], [role="listitem"]'
const TEXT_MAX = 200
/** Old pages stand in a single row of a table. */
const MOST_WORDS = 30
const MOST_NEIGHBOURS = 10

interface Reading {
  entry: Element
  text: string
  own: readonly string[]
  /** What stood beside a control that alone names its entry. */
  others?: string
}

/** The entries that each control stands in, or is itself, and what stood there when the agent read of it. */
const told = new WeakMap<Element, readonly Reading[]>()

/** What stands beside a control that is in no list may change with each step that it leads to. */
export function noteEntry(control: Element): void {
  // Some lists have several controls in each entry, and others only one that names it.
  const nearest = closestComposed(control, around => isAmongLike(around, control))
  const entry = entryAround(control)
  const readings = entry ? [read(entry)] : []
  if (nearest && !isField(control)) readings.push({ ...read(nearest), others: textBeside(nearest) })
  told.set(control, readings)
}

function read(entry: Element): Reading {
  return { entry, text: firstWordsOf(entry).join(' '), own: ownWordsOf(entry) }
}

/** Whoever has written in an entry knows what stands there now. */
export function noteWriting(field: Element, control: Element): void {
  if (told.get(control)?.some(({ entry }) => composedContains(entry, field))) noteEntry(control)
}

/** It is said once: some change as a whole. */
export function hasOtherEntry(control: Element): boolean {
  const isOther = told.get(control)?.some(showsOther) === true
  if (isOther) told.delete(control)
  return isOther
}

/**
 * Many lists show other entries in the same elements once one has come or gone, or they are scrolled. Of what told an
 * entry from those around it, most is gone then. But an entry may keep its name while its numbers change all the time, and
 * a button that alone has another name is still the same.
 */
function showsOther({ entry, text, own: earlier, others }: Reading): boolean {
  if (text === firstWordsOf(entry).join(' ') || others === textBeside(entry)) return false
  const own = ownWordsOf(entry)
  const kept = earlier.filter(word => own.includes(word))
  const names = earlier.filter(isName)
  const isMostlySame = kept.length >= Math.min(earlier.length, own.length) / 2
  const hasSameName = names.length > 0 && names.every(word => kept.includes(word))
  return kept.length === 0 || !(isMostlySame || hasSameName)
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
  const read = (node: Node) => {
    if (words.length >= MOST_WORDS) return
    if (node instanceof Text) words.push(...(node.data.match(/\S+/g) ?? []))
    if (!(node instanceof Element)) return
    words.push(...unwrittenWordsOf(node))
    if (!isUnreadable(node)) for (const child of composedChildren(node)) read(child)
  }
  read(element)
  return words
})

/** Pictures and fields may be all that tells an entry from the next. What a field holds never leaves the document. */
function unwrittenWordsOf(element: Element): string[] {
  const words = ['aria-label', 'placeholder', 'alt'].flatMap(
    name => attributeOf(element, name)?.match(/\S+/g) ?? [],
  )
  // What follows may be another each time, and so is the whole address of what a page has made itself.
  if (element.localName === 'img' && words.length === 0)
    return attributeOf(element, 'src')?.match(/^(?!blob:)[^?]+/) ?? []
  const isText = element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement
  return isText && element.value && !isSensitive(element) ? [...words, element.value] : words
}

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

function textBeside(entry: Element): string {
  const others = neighboursOf(entry).filter(({ localName }) => localName === entry.localName)
  return others.flatMap(firstWordsOf).join(' ')
}

function neighboursOf(entry: Element): Element[] {
  return [...siblingsOf(entry, 'previousElementSibling'), ...siblingsOf(entry, 'nextElementSibling')]
}

/** The nearest first. */
function siblingsOf(entry: Element, side: 'previousElementSibling' | 'nextElementSibling'): Element[] {
  const found: Element[] = []
  for (let other = plain(entry)[side]; other && found.length < MOST_NEIGHBOURS; other = plain(other)[side])
    found.push(other)
  return found
}

function entryAround(element: Element): Element | undefined {
  const hasMore = (around: Element) => firstWordsOf(around).length > firstWordsOf(element).length
  return closestComposed(
    element,
    around => plain(around).matches(ENTRY) || (isAmongLike(around, element) && hasMore(around)),
  )
}

/**
 * Many lists are made of plain boxes. One in a list may look like no other, or every second one like the next, and lines
 * may lie between them. But where words do, these may be what names it.
 */
function isAmongLike(around: Element, control: Element): boolean {
  const { localName } = control
  const isSimilar = (other: Element) =>
    other.localName === around.localName &&
    // A page can give an element a name that no selector can hold.
    (other.localName === localName || other.getElementsByTagName(localName).item(0) !== null)
  const sides = [siblingsOf(around, 'previousElementSibling'), siblingsOf(around, 'nextElementSibling')]
  const isBeside = sides.some(side => {
    const next = side.find(other => isSimilar(other) || firstWordsOf(other).length > 0)
    return next && isSimilar(next)
  })
  const similar = [around, ...sides.flat()].filter(isSimilar)
  return isBeside && new Set(similar.map(({ className }) => className)).size < similar.length
}
