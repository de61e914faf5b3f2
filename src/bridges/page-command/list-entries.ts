import { cachedForCommand } from './command-cache'
import {
  composedChildren,
  composedContains,
  composedParent,
  drawsItsText,
  isBox,
  isField,
  isFormField,
  isSensitive,
} from './element-tests'
import { isUnreadable, nameOf, textOf } from './element-text'
import { attributeOf, plain } from './plain-element'

const ENTRY = 'tr, li, [role="row"], [role="listitem"]'
const TEXT_MAX = 200
/** Old pages stand in a single row of a table. */
const MOST_WORDS = 30
const MOST_NEIGHBOURS = 10

type Nodes = readonly Node[]

interface Entry {
  nodes: Nodes
  around: readonly Nodes[]
}

/** What told a control from others when the agent read of it. */
interface Reading {
  /** Finds what the control belongs to, as it is now. */
  find(): Entry
  text: string
  own: readonly string[]
  /** What stood around a control that its name alone tells from others. */
  others?: string
}

const told = new WeakMap<Element, readonly Reading[]>()

/** Answers what is called when the agent reads of one of the controls. */
export function entryNotes(controls: readonly Element[]): (control: Element) => void {
  const sameTag = Map.groupBy(controls, ({ localName }) => localName)
  const sameName = Map.groupBy(controls, nameSign)
  const counts = new Map<string, ReadonlyMap<Element, number>>()
  return control => {
    const sign = nameSign(control)
    const twins = sameName.get(sign) ?? []
    if (!counts.has(sign)) counts.set(sign, countsAround(twins))
    const entry = readAmong(control, counts.get(sign)!) ?? readInList(control)
    const isUnique = twins.length === 1 && !isField(control)
    const name = isUnique ? readName(control, sameTag.get(control.localName)!) : undefined
    told.set(
      control,
      [entry, name].filter(reading => reading !== undefined),
    )
  }
}

/** Many buttons count something all the time, such as those who like an entry. A number alone is a name. */
function nameSign(control: Element): string {
  const name = nameOf(control)
  const uncounted = wordsOf(name).filter(word => !/\d/.test(word))
  return `${control.localName} ${uncounted.join(' ') || name}`
}

/** How many of the controls stand in each element around them. */
function countsAround(controls: readonly Element[]): ReadonlyMap<Element, number> {
  const counts = new Map<Element, number>()
  for (const control of controls) {
    for (let outer: Element | null = control; outer; outer = composedParent(outer)) {
      counts.set(outer, (counts.get(outer) ?? 0) + 1)
    }
  }
  return counts
}

/** Lists are made of any elements. Where others of the same name stand beside a control, something there names its entry. */
function readAmong(control: Element, counts: ReadonlyMap<Element, number>): Reading | undefined {
  let box = control
  for (let steps = 0; ; steps++) {
    const parent = composedParent(box)
    if (!parent) return undefined
    if (counts.get(parent) !== counts.get(box)) {
      const nodes = nodesIn(parent)
      const at = nodes.indexOf(box)
      const hasTwin = (node: Node) => counts.has(node as Element)
      const next = nodes.slice(at + 1).findIndex(hasTwin)
      const every = next < 0 ? at - nodes.slice(0, at).findLastIndex(hasTwin) : next + 1
      const between = every - 1
      // What belongs to a box stands after it, and to a button before.
      const sides = isBox(control) ? [0, between] : [between, 0]
      const readings = [0, ...(between > 0 ? sides : [])]
        .map((before, side) =>
          read(entryFinder(control, steps, every, before, side > 0 ? between - before : 0)),
        )
        .filter(({ find, own }) => own.length > 0 && isRepeated(find()))
      const reading = readings.find(({ own }) => own.some(isName)) ?? readings[0]
      if (reading) return reading
    }
    box = parent
  }
}

function isRepeated({ nodes, around }: Entry): boolean {
  const shapeOf = (nodes: Nodes) => nodes.map(({ nodeName }) => nodeName).join()
  return around.some(other => shapeOf(other) === shapeOf(nodes))
}

/** A list may have a single entry. */
function readInList(control: Element): Reading | undefined {
  const steps = stepsTo(around => plain(around).matches(ENTRY), control)
  return steps === undefined ? undefined : read(entryFinder(control, steps))
}

function readName(control: Element, alike: readonly Element[]): Reading {
  const at = alike.indexOf(control)
  const near = [
    ...alike.slice(Math.max(0, at - MOST_NEIGHBOURS), at),
    ...alike.slice(at + 1, at + 1 + MOST_NEIGHBOURS),
  ]
  const around = () => near.filter(other => plain(other).isConnected).map(other => [other])
  return { ...read(() => ({ nodes: [control], around: around() })), others: textIn(around().flat()) }
}

function read(find: () => Entry): Reading {
  const entry = find()
  return { find, text: textIn(entry.nodes), own: ownWordsOf(entry) }
}

/** It lies so many steps outwards, with so many nodes before and after it. The next one comes after `every` nodes. */
function entryFinder(control: Element, steps: number, every = 1, before = 0, after = 0): () => Entry {
  return () => {
    const box = outwards(control, steps)
    const parent = composedParent(box)
    const nodes = parent ? nodesIn(parent) : [box]
    const place = nodes.indexOf(box)
    const entryAt = (at: number) => nodes.slice(Math.max(0, at - before), Math.max(0, at + after + 1))
    const distances = Array.from({ length: MOST_NEIGHBOURS }, (_, index) => (index + 1) * every)
    const around = distances.flatMap(distance => [entryAt(place - distance), entryAt(place + distance)])
    return { nodes: entryAt(place), around }
  }
}

function outwards(element: Element, steps: number): Element {
  let outer = element
  for (let step = 0; step < steps; step++) outer = composedParent(outer) ?? outer
  return outer
}

function stepsTo(passes: (element: Element) => boolean, start: Element): number | undefined {
  let steps = 0
  for (let outer: Element | null = start; outer; outer = composedParent(outer), steps++)
    if (passes(outer)) return steps
  return undefined
}

const nodesIn = cachedForCommand(
  (parent): Nodes =>
    [...composedChildren(parent)].filter(
      node => node instanceof Element || (node instanceof Text && /\S/.test(node.data)),
    ),
)

/** Whether the entry of a control is that in which another one has been used. */
export function belongTogether(used: Element, control: Element): boolean {
  const holds = (node: Node) => node instanceof Element && composedContains(node, used)
  return told.get(control)?.some(({ find }) => find().nodes.some(holds)) === true
}

/** Whether one of the texts stands where the control does. */
export function standsAmong(control: Element, texts: readonly string[]): boolean {
  const isThere = ({ find }: Reading) => texts.some(text => textIn(find().nodes).includes(text))
  return told.get(control)?.some(isThere) === true
}

/** It is said once: some change as a whole. */
export function hasOtherEntry(control: Element): boolean {
  const isOther = standsForOther(control)
  if (isOther) told.delete(control)
  return isOther
}

export function standsForOther(control: Element): boolean {
  return told.get(control)?.some(showsOther) === true
}

/**
 * Many lists show other entries in the same elements once one has come or gone, or they are scrolled. Of what told an
 * entry from those around it, most is gone then. But an entry may keep its name while its numbers change all the time, and
 * a button that alone has another name is still the same.
 */
function showsOther({ find, text, own: earlier, others }: Reading): boolean {
  const entry = find()
  if (text === textIn(entry.nodes) || others === textIn(entry.around.flat())) return false
  const own = ownWordsOf(entry)
  const kept = earlier.filter(word => own.includes(word))
  const names = earlier.filter(isName)
  const isMostlySame = kept.length >= Math.min(earlier.length, own.length) / 2
  const hasSameName = names.length > 0 && names.every(word => kept.includes(word))
  return kept.length === 0 || !(isMostlySame || hasSameName)
}

/** How far outwards from what stands in it the entry of a control reaches. */
export function stepsToEntry(control: Element, inner: Element): number {
  const [first, ...more] = told.get(control)?.[0]?.find().nodes ?? []
  const steps = stepsTo(outer => outer === first, inner)
  return steps === undefined ? 1 : steps + Math.sign(more.length)
}

export function textAround(element: Element, steps: number): string {
  // Around it stands the text itself.
  return drawsItsText(element) ? '' : textOf(outwards(element, steps), TEXT_MAX)
}

function textIn(nodes: Nodes): string {
  return wordsIn(nodes).join(' ')
}

function wordsIn(nodes: Nodes): readonly string[] {
  return nodes.flatMap(node => (node instanceof Element ? firstWordsOf(node) : wordsOf((node as Text).data)))
}

const firstWordsOf = cachedForCommand(element => {
  const words: string[] = []
  const read = (node: Node) => {
    if (words.length >= MOST_WORDS) return
    if (node instanceof Text) words.push(...wordsOf(node.data))
    if (!(node instanceof Element)) return
    words.push(...unwrittenWordsOf(node))
    if (!isUnreadable(node)) for (const child of composedChildren(node)) read(child)
  }
  read(element)
  return words
})

function wordsOf(text: string | null): readonly string[] {
  return text?.match(/\S+/g) ?? []
}

/** Pictures and fields may be all that tells an entry from the next. What a field holds never leaves the document. */
function unwrittenWordsOf(element: Element): readonly string[] {
  const words = ['aria-label', 'placeholder', 'alt', 'title'].flatMap(name =>
    wordsOf(attributeOf(element, name)),
  )
  if (isFormField(element)) {
    const isHeld = !isSensitive(element) && !['checkbox', 'radio'].includes(element.type)
    return isHeld && element.value ? [...words, element.value] : words
  }
  if (words.length > 0) return words
  // What follows may be another each time, and so is the whole address of what a page has made itself.
  const picture =
    attributeOf(element, 'src') ?? /url\("?(.*?)"?\)/.exec(attributeOf(element, 'style') ?? '')?.[1]
  return picture?.match(/^(?!blob:)[^?]+/) ?? []
}

/** What no other entry near it has. A number may be the name of one and an amount in the next: its place counts, too. */
function ownWordsOf({ nodes, around }: Entry): string[] {
  const others = new Set(around.flatMap(wordsWithPlaces))
  return [...new Set(wordsWithPlaces(nodes))].filter(word => !others.has(word))
}

function wordsWithPlaces(entry: Nodes): string[] {
  return wordsIn(entry).map((word, at) => (isName(word) ? word : `${at} ${word}`))
}

function isName(word: string): boolean {
  return /\p{L}/u.test(word)
}
