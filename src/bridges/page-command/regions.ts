/*
 * Cuts the controls that a walk has found into regions and sums each of them up. Controls are
 * grouped by the nearest boundary around them, such as a landmark, a form or an open dialog; file
 * inputs, dialogs and busy boundaries add groups of their own where no control stands. A group
 * with too many controls is split at its headings, and then by number. The walk's order map places
 * headings, files and keys against each other, so all of them have to come from the same walk.
 */
import type { BrowserRegionSummary, PageBox } from '../../domain/browser-automation/page-observation'
import { browserRegionPosition } from '../../domain/browser-automation/region-position'
import { cachedForCommand } from './command-cache'
import { regionReference } from './document-state'
import { boxOf, composedParent, isDisabled, isField, isRendered } from './element-tests'
import { accessibleName, nameOf, textOf } from './element-text'
import { attributeOf, plain } from './plain-element'
import { rolesOf, type Walk } from './walk'

/** A region of up to this many controls, and some more, stays in one piece. */
const REGION_MAX_CONTROLS = 40
/**
 * Up to 50 controls stay whole, so a list of 41 is not cut for the sake of one.
 */
const REGION_SPLIT_TOLERANCE = 10
const REGION_NAME_MAX = 60
const CUE_MAX = 40
const CUES = 3

const LANDMARK_ROLES = new Set(
  `banner navigation main complementary contentinfo search form toolbar tablist menubar grid table tabpanel`.split(
    ' ',
  ),
)
const BOUNDARY_TAGS = new Set('form header nav main aside footer'.split(' '))
/** These are controls of the region around them, whatever role they have. */
const NEVER_ROOTS = new Set('a button input textarea select summary'.split(' '))

export interface Region {
  summary: BrowserRegionSummary
  /** What the region stands for. It names it, and orders it among the others. */
  key: Element
  /** The part of the page that it belongs to. */
  root: Element
  controls: readonly Element[]
}

type Part = Pick<Region, 'key' | 'controls'> & { name: string }

/** The parts of the page: first those with controls, then those that are there for another reason. */
export function findRegions(walk: Walk): Region[] {
  const headings = headingsByOwner(walk)
  // Grouped by the same rule as the controls, so each root found here is also a root of the groups
  // below.
  const files = Map.groupBy(walk.fileInputs, regionRootOf)
  return [...groupControls(walk)].flatMap(([root, controls]) => {
    const parts = splitGroup(root, controls, headings.get(root) ?? [], walk.order)
    // A file goes to the last part that starts at or before it. With parts at 10, 40 and 90, a
    // file at 60 gets index 1. One that stands before them all gets -1, which becomes the first
    // part.
    const filesByPart = Map.groupBy(files.get(root) ?? [], file =>
      Math.max(
        0,
        parts.findLastIndex(({ key }) => placeOf(key, walk) <= placeOf(file, walk)),
      ),
    )
    return parts.map((part, index) => {
      const summary = summarise(root, part, parts.length > 1, walk.clickable)
      // The summary starts with 0 files, because it is made from the controls alone.
      summary.files = filesByPart.get(index)?.length ?? 0
      return { summary, root, key: part.key, controls: part.controls }
    })
  })
}

export function inDocumentOrder(regions: readonly Region[], walk: Walk): Region[] {
  return regions.toSorted((a, b) => placeOf(a.key, walk) - placeOf(b.key, walk))
}

/**
 * What the walk has not placed counts as standing before everything else, so its region sorts to
 * the front.
 */
function placeOf(element: Element, { order }: Walk): number {
  return order.get(element) ?? -1
}

/**
 * A document can be without a body. The search for an owner still has to end at an element.
 */
function pageBody(): Element {
  return document.body ?? document.documentElement
}

export function isDialog(element: Element): boolean {
  return (
    (element.localName === 'dialog' && element.hasAttribute('open')) ||
    ['dialog', 'alertdialog'].includes(attributeOf(element, 'role') ?? '') ||
    attributeOf(element, 'aria-modal') === 'true'
  )
}

/**
 * A section, or the role of a region, counts only with a name. What is not rendered is no
 * boundary, so what it holds goes to the next one outward.
 */
const isBoundary = cachedForCommand(
  element =>
    (isDialog(element) ||
      BOUNDARY_TAGS.has(plain(element).localName) ||
      rolesOf(element).some(role => LANDMARK_ROLES.has(role)) ||
      ((element.localName === 'section' || attributeOf(element, 'role') === 'region') &&
        accessibleName(element) !== '')) &&
    isRendered(element),
)

/** The nearest part of the page around an element. */
const ownerOf: (element: Element) => Element = cachedForCommand(element => {
  const parent = composedParent(element)
  if (!parent) return pageBody()
  return isBoundary(parent) ? parent : ownerOf(parent)
})

function regionRootOf(element: Element): Element {
  return isBoundary(element) && !NEVER_ROOTS.has(element.localName) ? element : ownerOf(element)
}

function groupControls({ controls, fileInputs, notable }: Walk): Map<Element, Element[]> {
  const groups = Map.groupBy(controls, regionRootOf)
  const add = (element: Element) => {
    const root = regionRootOf(element)
    // An empty group is enough, since splitGroup makes one part of it. A Map keeps the order in
    // which keys were added, so these groups come after those with controls.
    if (!groups.has(root)) groups.set(root, [])
  }
  fileInputs.forEach(add)
  // A dialog has something to say even when it holds no control, and so has what is busy.
  for (const element of notable) {
    const isNotable = isDialog(element) || attributeOf(element, 'aria-busy') === 'true'
    // Without the second test, something busy that is no boundary would add the region around it.
    if (isNotable && isBoundary(element)) add(element)
  }
  return groups
}

function isHeading(element: Element): boolean {
  return ['h1', 'h2', 'h3'].includes(element.localName) || attributeOf(element, 'role') === 'heading'
}

function headingsByOwner({ notable }: Walk): Map<Element, Element[]> {
  // A legend can give a region its name but never cuts it: splitGroup keeps only headings.
  const headings = notable.filter(element => isHeading(element) || element.localName === 'legend')
  return Map.groupBy(headings, ownerOf)
}

function nameOfRoot(root: Element, headings: readonly Element[]): string {
  // The whole page has no name, and its first heading does not stand for it. Sections cut from it
  // are still named after their headings.
  if (root === pageBody()) return ''
  const name = accessibleName(root) || firstText(headings)
  return name.slice(0, REGION_NAME_MAX)
}

function firstText(elements: readonly Element[]): string {
  for (const element of elements) {
    const text = textOf(element, REGION_NAME_MAX)
    if (text) return text
  }
  return ''
}

/** A long list of controls is cut at its headings, and then into numbered parts. */
function splitGroup(
  root: Element,
  controls: readonly Element[],
  ownHeadings: readonly Element[],
  order: Walk['order'],
): Part[] {
  const rootName = nameOfRoot(root, ownHeadings)
  if (fitsOneRegion(controls)) return [{ key: root, name: rootName, controls }]
  const headings = ownHeadings.filter(heading => isHeading(heading) && isRendered(heading))
  const sections: { key: Element; name: string; controls: Element[] }[] = []
  let next = 0
  for (const control of controls) {
    // Moves on to the last heading at or before the control. This takes one pass, and needs
    // headings and controls in document order. Of two headings in a row only the second gets a
    // section, and a heading with no control after it gets none.
    while (next < headings.length && order.get(headings[next]!)! <= order.get(control)!) next++
    const heading = headings[next - 1]
    const section = sections.at(-1)
    // Controls before the first heading share a section that has the root as its key and carries
    // the root's name.
    if (section && (!heading || section.key === heading)) section.controls.push(control)
    else {
      const name = (heading && textOf(heading, REGION_NAME_MAX)) || rootName
      sections.push({ key: heading ?? root, name, controls: [control] })
    }
  }
  return sections.flatMap(numberedParts)
}

function fitsOneRegion(controls: readonly Element[]): boolean {
  return controls.length <= REGION_MAX_CONTROLS + REGION_SPLIT_TOLERANCE
}

function numberedParts(section: Part): Part[] {
  const { controls } = section
  if (fitsOneRegion(controls)) return [section]
  // For 95 controls this gives 3 parts of 32, 32 and 31, rather than 40, 40 and 15. A size is
  // never above 40, so the parts before the last cannot use up all the controls, and each part has
  // a first one to be its key.
  const count = Math.ceil(controls.length / REGION_MAX_CONTROLS)
  const size = Math.ceil(controls.length / count)
  return Array.from({ length: count }, (_, index) => {
    const part = controls.slice(index * size, (index + 1) * size)
    const name = `${section.name || 'part'} (${index + 1}/${count})`.slice(0, REGION_NAME_MAX)
    return { key: index === 0 ? section.key : part[0]!, name, controls: part }
  })
}

function summarise(
  root: Element,
  { key, name, controls }: Part,
  split: boolean,
  clickable: Walk['clickable'],
): BrowserRegionSummary {
  const box = boxAround(root, controls)
  return {
    ref: regionReference(key),
    box: {
      x: Math.round(box.x),
      y: Math.round(box.y),
      width: Math.round(box.width),
      height: Math.round(box.height),
    },
    tag: root === pageBody() ? 'page' : (rolesOf(root)[0] ?? plain(root).localName),
    name,
    split,
    ...browserRegionPosition(box, { width: innerWidth, height: innerHeight }),
    controls: controls.length,
    fields: controls.filter(isField).length,
    files: 0,
    disabled: controls.filter(control => isButton(control) && isDisabled(control)).length,
    cues: cuesOf(controls, clickable),
  }
}

/** Of the controls that are drawn, or else of the whole part of the page. */
export function boxAround(root: Element, controls: readonly Element[]): PageBox {
  // With nothing drawn the root takes the place of the controls, so the list is never empty;
  // Math.min of nothing would be Infinity. Boxes from 10 to 40 and from 50 to 70 together give x
  // 10 and width 60.
  const drawn = controls.filter(isRendered)
  const boxes = (drawn.length > 0 ? drawn : [root]).map(boxOf)
  const left = Math.min(...boxes.map(({ x }) => x))
  const top = Math.min(...boxes.map(({ y }) => y))
  const right = Math.max(...boxes.map(({ x, width }) => x + width))
  const bottom = Math.max(...boxes.map(({ y, height }) => y + height))
  return { x: left, y: top, width: right - left, height: bottom - top }
}

function isButton(element: Element): boolean {
  return element.localName === 'button' || attributeOf(element, 'role') === 'button'
}

/** A few names that say what one can do here. */
function cuesOf(controls: readonly Element[], clickable: Walk['clickable']): string[] {
  // Fields come first and so win the few places. A field that is clickable as well is listed
  // twice, and the Set below drops the second.
  const names = [
    ...controls.filter(isField),
    ...controls.filter(control => isButton(control) || clickable.has(control)),
  ]
    .map(nameOf)
    .filter(Boolean)
  // A name of 41 characters keeps 39 and the ellipsis. Cutting comes before the Set, so long names
  // with the same beginning count as one cue.
  const cues = names.map(name => (name.length > CUE_MAX ? `${name.slice(0, CUE_MAX - 1)}…` : name))
  return [...new Set(cues)].slice(0, CUES)
}
