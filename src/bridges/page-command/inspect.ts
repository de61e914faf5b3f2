/*
 * Answers an inspect command for one region, one element, the controls that match a text, or the
 * whole page. Each of these paths takes one snapshot from `observe`, spreads its `page` part and
 * lays its own fields, such as `elements`, over it. Refs are looked up after that snapshot, so
 * they are matched against the document as it is now. Control lists, running text and markup are
 * cut to fixed limits.
 */
import type { PageCommand } from '../../domain/browser-automation/page-command'
import {
  type BrowserPageObservation,
  INSPECT_ALL_MAX,
  INSPECT_QUERY_MAX,
  REFERENCE_EXPIRED,
} from '../../domain/browser-automation/page-observation'
import { cleanMarkup } from './clean-markup'
import { resolve } from './document-state'
import { descriptionOf, nameOf, shownTextOf } from './element-text'
import { type Observed, observe } from './observe'
import { attributeOf } from './plain-element'
import type { Region } from './regions'

const INSPECT_REGION_MAX = 150
const REGION_TEXT_MAX = 1500
const PAGE_TEXT_MAX = 16_000
const MARKUP_MAX = 4000
const TEXT_AROUND = 200

export function inspect(command: PageCommand): BrowserPageObservation {
  const { region, query, ref, all } = command
  // Only `undefined` counts as absent, so an empty query still counts as a mode, while `all:
  // false` does not. A region with `all: true` makes 2 and throws; `all: false` alone makes 0 and
  // throws, too.
  const modes = [region, query, ref].filter(mode => mode !== undefined).length + (all === true ? 1 : 0)
  if (modes !== 1) throw new Error('Inspect requires exactly one of region, query, ref, or all: true.')
  if (query !== undefined) return inspectQuery(command, query)
  const observed = observe(command)
  if (region !== undefined) return inspectRegion(observed, regionWith(observed, region))
  return ref === undefined ? inspectPage(observed) : inspectElement(observed, resolve(ref))
}

/** The region of a reference, as the page is now. */
export function regionWith({ regions }: Observed, ref: unknown): Region {
  resolve(ref)
  const region = regions.find(({ summary }) => summary.ref === ref)
  // A ref may resolve and still head no region in this snapshot.
  if (!region) throw new Error(REFERENCE_EXPIRED)
  return region
}

function inspectRegion(
  { page, describe }: Observed,
  { summary, root, controls }: Region,
): BrowserPageObservation {
  // The text is read from the root, which for the body or a split region can hold more than the
  // controls listed here.
  const isWhole = root !== document.body && !summary.split
  return {
    ...page,
    region: summary,
    ...firstOf(controls, INSPECT_REGION_MAX, describe),
    text: isWhole ? beginningOf(root, REGION_TEXT_MAX) : undefined,
  }
}

function inspectElement({ page, regions, describe }: Observed, element: Element): BrowserPageObservation {
  return {
    ...page,
    elements: [describe(element)],
    region: regions.find(({ controls }) => controls.includes(element))?.summary,
    description: descriptionOf(element, 'aria-labelledby', 'aria-describedby', 'aria-errormessage'),
    html: cleanMarkup(element).slice(0, MARKUP_MAX),
  }
}

function inspectPage({ page, walk, describe }: Observed): BrowserPageObservation {
  return {
    ...page,
    ...firstOf(walk.controls, INSPECT_ALL_MAX, describe),
    text: document.body ? beginningOf(document.body, PAGE_TEXT_MAX) : '',
  }
}

function inspectQuery(command: PageCommand, query: unknown): BrowserPageObservation {
  const wanted = typeof query === 'string' ? query.toLowerCase().trim() : ''
  if (!wanted) throw new Error('Inspect query must be non-empty text.')
  const { page, walk, describe } = observe(command)
  // Sorting is stable, so equal scores keep the order of the walk, and the limit applied later
  // drops the weakest. For "save", "Save" scores 3, "Save as" 2 and "Autosave" 1.
  const matches = walk.controls
    .map(control => ({ control, score: likeness(control, wanted) }))
    .filter(({ score }) => score > 0)
    .toSorted((a, b) => b.score - a.score)
    .map(({ control }) => control)
  // What is no control would pass for missing.
  const text = matches.length === 0 && document.body ? textAround(wanted) : undefined
  return { ...page, ...firstOf(matches, INSPECT_QUERY_MAX, describe), text }
}

function textAround(wanted: string): string | undefined {
  const text = shownTextOf(document.body, Number.POSITIVE_INFINITY)
  const place = text.toLowerCase().indexOf(wanted)
  if (place < 0) return undefined
  // A match of 4 letters at 500 gives the characters from 300 up to 704. Without the lower bound
  // of 0, a negative start would count from the end.
  return text.slice(Math.max(0, place - TEXT_AROUND), place + wanted.length + TEXT_AROUND)
}

/** Whoever reads it has to see that there is more. */
function beginningOf(element: Element, limit: number): string {
  // One character beyond the limit tells a cut text from one that just fits: with 1500, a text of
  // 1501 gets the ellipsis.
  const text = shownTextOf(element, limit + 1)
  return text.length > limit ? `${text.slice(0, limit)}…` : text
}

/** 3: it is called so; 2: a word begins so; 1: it contains the text; 0: no match. */
function likeness(control: Element, wanted: string): number {
  const names = [
    nameOf(control),
    attributeOf(control, 'placeholder'),
    attributeOf(control, 'title'),
    descriptionOf(control, 'aria-labelledby'),
  ].flatMap(name => name?.toLowerCase() || [])
  if (names.includes(wanted)) return 3
  // Names are split at spaces, so a query of several words can't reach 2: "save as" scores 1 for
  // "Save as PDF".
  if (names.some(name => name.split(/\s+/).some(word => word.startsWith(wanted)))) return 2
  return names.some(name => name.includes(wanted)) ? 1 : 0
}

/**
 * Only the controls within the limit are described, and so only they get an entry note. Of 170
 * controls with a limit of 150, 20 remain.
 */
function firstOf(controls: readonly Element[], limit: number, describe: Observed['describe']) {
  return {
    elements: controls.slice(0, limit).map(describe),
    remaining: Math.max(0, controls.length - limit),
  }
}
