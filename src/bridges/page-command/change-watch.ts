/*
 * Finds out what a command has done to the page by comparing two readings of it. `arm` takes or
 * reuses the earlier reading and starts to count mutations, `settle` reports that count so that a
 * caller can wait for quiet, `diff` reads again and compares, and `disarm` ends the watch. All of
 * it rests on two module variables: the current watch, and the reading that the agent was last
 * told. They live as long as the document, so a missing watch is answered as a navigation.
 */
import { newTexts } from '../../domain/browser-automation/new-texts'
import type { PageCommand } from '../../domain/browser-automation/page-command'
import { AGENT_OWNED_PREFIX } from '../../domain/browser-automation/page-names'
import type {
  BrowserElementDescriptor,
  BrowserPageDiff,
  BrowserPageObservation,
  ElementChange,
  PageNavigated,
  PageSettleState,
} from '../../domain/browser-automation/page-observation'
import { quoted } from '../../domain/prompts/quoted'
import { forgetAim, hasMissed } from './aim'
import { noteRefusal } from './attention'
import { connectedElement, resolve, wasIssued } from './document-state'
import { isBox, isField, isOwned, isRendered, labelled, openTrees } from './element-tests'
import { readTexts, visibleTexts, withSingleSpaces } from './element-text'
import { hasOtherValue, heldBy, noteValues } from './field-values'
import { holdsText } from './fields'
import { belongTogether, entryNotes, standsAmong } from './list-entries'
import { collect, overview } from './observe'
import { requireSame } from './press-target'
import { forgetPress } from './user-press'

/** What is compared to find out what has changed. */
interface Reading {
  observation: BrowserPageObservation
  /** What a reader sees of the page, piece by piece. */
  texts: readonly string[]
  /** What fields hold, by their references. It never leaves the document. */
  values: ReadonlyMap<string, string>
}

interface ChangeWatch {
  /**
   * The reading that `diff` compares with. It may be older than the watch, when `arm` was asked to
   * go on from what was told.
   */
  earlier: Reading
  /** What could be read only since the agent has last heard of the document. */
  meanwhile: readonly string[]
  target?: string
  region?: string
  observer: MutationObserver
  mutations: number
  lastMutation: number
}

let watch: ChangeWatch | undefined
/** What the agent has last heard of the document. Much can happen before its next command. */
let told: Reading | undefined

/**
 * The reading becomes the new base, so a later `arm` with `sinceTold` compares with this overview.
 */
export function tellOverview(command: PageCommand): BrowserPageObservation {
  told = readPage(command)
  return { ...overview(command), texts: told.texts }
}

/** From now on, `diff` tells what has changed, or since the agent has last heard of the document. */
export function arm(command: PageCommand): BrowserPageObservation {
  const { ref, allowGone, sinceTold } = command
  // Without this the observer of an earlier watch would go on beside the new one.
  watch?.observer.disconnect()
  forgetAim()
  forgetPress()
  const present = readPage(command)
  const { observation } = present
  // When this throws, `told` still holds what the agent last heard. A reference that was once
  // issued may be gone if the command allows it.
  if (ref !== undefined && !(allowGone && wasIssued(ref))) requireSame(resolve(ref))
  const target = ref === undefined ? undefined : String(ref)
  const isNew = sinceTold && !told
  // Has to come before `told` is replaced below, or the page would be compared with itself and
  // nothing would be found.
  const meanwhile = told && !sinceTold ? newTexts(told.texts, present.texts) : []
  // With `sinceTold` the older reading stays the base, so that changes between two commands show
  // up in the next `diff`.
  if (!sinceTold || !told) told = present
  const armed: ChangeWatch = {
    earlier: told,
    meanwhile,
    target,
    region: observation.elements.find(element => element.ref === target)?.region,
    observer: new MutationObserver(records => {
      // Counts into its own `armed` and not into `watch`, which may be another one by then.
      const count = records.filter(isOfPage).length
      if (count === 0) return
      armed.mutations += count
      armed.lastMutation = Date.now()
    }),
    mutations: 0,
    lastMutation: Date.now(),
  }
  watch = armed
  // An observer does not look into shadow trees, so each open one is observed by itself. Trees
  // that open later are not among them.
  for (const root of openTrees()) {
    armed.observer.observe(root, { subtree: true, childList: true, attributes: true, characterData: true })
    // `invalid` does not bubble, so it is caught on its way down. Adding the same function again
    // at the next `arm` has no effect.
    root.addEventListener('invalid', noteRefusal, true)
  }
  const elements = observation.elements.map(element =>
    hasOtherValue(resolve(element.ref)) ? { ...element, hasOtherValue: true as const } : element,
  )
  return { ...observation, elements, isNew, texts: present.texts, meanwhile }
}

function readPage(command: PageCommand): Reading {
  const observation = collect(command)
  return { observation, texts: readTexts(), values: readValues(observation) }
}

/**
 * `told` stays, so a later command can still compare with it.
 */
export function disarm(): object {
  forgetAim()
  watch?.observer.disconnect()
  watch = undefined
  return {}
}

export function settle(): PageSettleState | PageNavigated {
  if (!watch) return { navigated: true }
  const { lastMutation, mutations } = watch
  const places = [document.documentElement, document.body, document.querySelector('main')]
  // One of these three places is enough to call the page busy. Busy parts elsewhere are left to
  // the attention items.
  const busy = places.some(place => place?.getAttribute('aria-busy') === 'true')
  return { lastMutation, mutations, busy, hasMissed: hasMissed() }
}

export function diff(command: PageCommand): BrowserPageDiff | PageNavigated {
  if (!watch) return { navigated: true }
  const { earlier, meanwhile, region, target } = watch
  const present = readPage(command)
  // The watch keeps its own `earlier`, so a second `diff` still compares with the same start,
  // while the next command starts from here.
  told = present
  const [before, after] = [earlier.observation, present.observation]
  const texts = newTexts(earlier.texts, present.texts)
  // The same comparison with its sides swapped gives what has gone.
  const goneTexts = newTexts(present.texts, earlier.texts)
  const inRegion = ({ elements }: BrowserPageObservation) =>
    region === undefined ? elements : elements.filter(element => element.region === region)
  // Where a region ends changes with its size, and what has moved to the next one is neither gone nor new.
  const refsBefore = new Set(before.elements.map(({ ref }) => ref))
  const refsAfter = new Set(after.elements.map(({ ref }) => ref))
  // The region limits what is listed, but the references come from the whole page. An element that
  // moved from the next region into this one is therefore not called new.
  const added = inRegion(after).filter(({ ref }) => !refsBefore.has(ref))
  const changed = [...changesBetween(earlier, present), ...goneTarget(before, target)]
  const renamed = changed.filter(({ changes }) => changes.includes('name changed'))
  const controls = after.elements.map(({ ref }) => resolve(ref))
  noteValues(controls)
  const note = entryNotes(controls)
  for (const { ref } of [...added, ...renamed.map(({ element }) => element)]) note(resolve(ref))
  // Whoever writes in an entry, or leads it on, knows what stands there now.
  const used = connectedElement(target ?? after.focus?.ref)
  const isWrittenIn = (field: Element) => isField(field) && !isBox(field)
  if (used && (isWrittenIn(labelled(used)) || standsAmong(used, texts)))
    controls.filter(control => belongTogether(used, control)).forEach(note)
  return {
    before,
    after,
    region,
    added,
    removed: inRegion(before).filter(({ ref }) => !refsAfter.has(ref)).length,
    changed,
    texts,
    goneTexts,
    meanwhile,
    altered: command.text !== undefined && !holdsText(connectedElement(target), command.text),
    reordered: texts.length + goneTexts.length === 0 && present.texts.join('\n') !== earlier.texts.join('\n'),
  }
}

function changesBetween(earlier: Reading, present: Reading): ElementChange[] {
  const before = new Map(earlier.observation.elements.map(element => [element.ref, element]))
  return present.observation.elements.flatMap(element => {
    const known = before.get(element.ref)
    if (!known) return []
    const changes = stateChanges(known, element)
    const hasNewValue = earlier.values.get(element.ref) !== present.values.get(element.ref)
    // What the field holds is not told, only that it differs. From "abc" to "abd" gives `value
    // changed`; from "abc" to "abcd" the length tells it already.
    if (hasNewValue && known.valueLength === element.valueLength) changes.push('value changed')
    return changes.length > 0 ? [{ element, changes }] : []
  })
}

function readValues({ elements }: BrowserPageObservation): Map<string, string> {
  return new Map(
    elements.flatMap(({ ref }) => {
      const element = connectedElement(ref)
      const value = element && heldBy(element)
      return value === undefined ? [] : [[ref, value]]
    }),
  )
}

function stateChanges(before: BrowserElementDescriptor, after: BrowserElementDescriptor): string[] {
  const changes: string[] = []
  if (before.name !== after.name) changes.push('name changed')
  if (before.value !== after.value) changes.push(`value=${quoted(after.value ?? '')}`)
  if (before.disabled !== after.disabled) changes.push(after.disabled ? 'disabled' : 'enabled')
  for (const state of ['checked', 'expanded', 'selected'] as const) {
    // A state that is no longer given reads as false, as in `checked=false`.
    if (before[state] !== after[state]) changes.push(`${state}=${after[state] ?? false}`)
  }
  if (before.valueLength !== after.valueLength && after.valueLength !== undefined) {
    changes.push(`value length=${after.valueLength}`)
  }
  return changes
}

function goneTarget({ elements }: BrowserPageObservation, target: string | undefined): ElementChange[] {
  const element = elements.find(({ ref }) => ref === target)
  // A target that is connected but no longer listed is not reported here.
  return element && !connectedElement(target) ? [{ element, changes: ['isConnected=false'] }] : []
}

/** What we draw for an agent and its user is no change of the page. */
function isOfPage({ type, target, attributeName, addedNodes, removedNodes }: MutationRecord): boolean {
  // The target of a text change is a text node, so its parent decides whose it is.
  const element = target instanceof Element ? target : target.parentElement
  if (element && isOwned(element)) return false
  if (type === 'attributes') return !attributeName?.startsWith(AGENT_OWNED_PREFIX)
  if (type === 'characterData') return true
  // One node of the page among ours is enough for the record to count.
  return ![...addedNodes, ...removedNodes].every(node => node instanceof Element && isOwned(node))
}

export function waitCondition(command: PageCommand): boolean {
  // Many applications only draw another page.
  if (command.for === 'navigation') return location.href !== watch?.earlier.observation.url
  if (command.for === 'gone') {
    const element = connectedElement(command.ref)
    // An element that is only hidden counts as gone too.
    return !element || !isRendered(element)
  }
  const wanted = withSingleSpaces(String(command.text)).toLowerCase()
  // Attention items are searched as well as the visible text. Both ignore case, and a part of an
  // item is enough.
  return (
    collect(command).attention.some(item => item.toLowerCase().includes(wanted)) ||
    withSingleSpaces(visibleTexts().join(' ')).toLowerCase().includes(wanted)
  )
}
