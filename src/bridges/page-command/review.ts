/*
 * Translates between a rectangle in a pane that shows the page and the elements it means. The
 * rectangle is first turned into coordinates of the viewport, in which elements are measured. The
 * elements met there are chosen by how well their boxes fit it, and those boxes are turned back
 * for the pane. Each target carries a selector, by which resolveTargets can later measure it at
 * its new place. Nothing is kept between calls: the zoom and offset are read anew for each
 * command.
 */
import type { BrowserReviewTarget, InspectedRegion } from '../../domain/browser/browser-review'
import {
  LONGEST_REVIEW_SELECTOR,
  LONGEST_ROLE,
  LONGEST_TARGET_TEXT,
} from '../../domain/browser/browser-review-geometry'
import type { PageCommand, ReviewedPlace, ReviewedView } from '../../domain/browser-automation/page-command'
import { AGENT_OWNED_PREFIX } from '../../domain/browser-automation/page-names'
import type { PageBox } from '../../domain/browser-automation/page-observation'
import { plainWord } from '../../domain/prompts/quoted'
import { isOwned } from './element-tests'
import { withSingleSpaces } from './element-text'

const SAMPLE_PX = 20
const MOST_SAMPLES = 12
const LEAST_COVERAGE = 0.4
/**
 * A likeness of 1 means the same box. An element of 80x40 inside a region of 100x40 shares 3200 of
 * 4000 and gets 0.8.
 */
const CLOSE_MATCH = 0.45
/** A region like this is a click, and means what it meets best. */
const COMPACT_PX = 12
const LONGEST_PATH = 32

const CONTROL_TAGS = ['a', 'button', 'input', 'select', 'textarea', 'label', 'summary']
const CONTROL_ROLES = 'button link checkbox radio switch tab menuitem option textbox combobox'.split(' ')

/** The components that a rectangle over the page means, the nearest to its middle first. */
export function inspectRegion({ review }: PageCommand): InspectedRegion | null {
  const { region, ...place } = review as ReviewedPlace & { region: PageBox }
  const view = reviewedView(place)
  // Elements are looked for in coordinates of the page, but their distance is taken in those of
  // the pane, like the region itself. Of two with the same middle, the smaller comes first.
  const targets = chosenElements(view.toPage(region))
    .map(element => describeTarget(element, view.fromPage(element.getBoundingClientRect())))
    .filter(({ bounds }) => bounds.width > 0 && bounds.height > 0)
    .map(target => ({ target, distance: distanceBetween(middleOf(target.bounds), middleOf(region)) }))
    .toSorted((a, b) => a.distance - b.distance || areaOf(a.target.bounds) - areaOf(b.target.bounds))
    .map(({ target }) => target)
  const [target] = targets
  return target ? { target, targets, highlights: targets.map(({ bounds }) => bounds) } : null
}

/** Where components are now. Those that have gone are left out. */
export function resolveTargets({ review }: PageCommand): { selector: string; bounds: PageBox }[] {
  const { selectors = [], ...place } = review!
  const view = reviewedView(place)
  return selectors.flatMap(selector => {
    const element = findElement(selector)
    return element ? [{ selector, bounds: view.fromPage(element.getBoundingClientRect()) }] : []
  })
}

/** Which part of the page is seen, and how large, in pixels of the page. `scale` is that of the page's own zoom. */
export function reviewView({ review }: PageCommand): ReviewedView {
  const { scale: magnification, pageLeft, pageTop } = visualViewport!
  // A pane 640 wide over a viewport of 1280 gives a scale of 0.5. What a pinch adds is kept apart
  // as the magnification.
  return { scale: review!.paneWidth / innerWidth, magnification, pageLeft, pageTop }
}

/** Brings a place of the document into the corner of what is seen. Only this way scripts move what a pinch has magnified. */
export function moveView({ x, y }: PageCommand): object {
  // This goes as far as the document itself can scroll. The corner below is for what remains.
  scrollTo({ left: Number(x), top: Number(y), behavior: 'instant' })
  const corner = document.createElement('div')
  corner.setAttribute(`${AGENT_OWNED_PREFIX}corner`, '')
  const { width, height } = visualViewport!
  // The reset by `all` has to come first, or it would undo the properties set before it. Left and
  // top are what scrollTo could not reach: if the page stops at 600 on the way to 700, top is
  // 100px, and scrollIntoView has that much left to move.
  const style = {
    all: 'initial',
    position: 'fixed',
    visibility: 'hidden',
    left: `${Number(x) - scrollX}px`,
    top: `${Number(y) - scrollY}px`,
    width: `${width}px`,
    height: `${height}px`,
  }
  for (const [name, value] of Object.entries(style)) corner.style.setProperty(name, value, 'important')
  document.documentElement.append(corner)
  corner.scrollIntoView({ block: 'start', inline: 'start', behavior: 'instant' })
  corner.remove()
  return {}
}

function reviewedView({ paneWidth }: ReviewedPlace) {
  const { scale, offsetLeft, offsetTop } = visualViewport!
  // With a pane of 600, a viewport of 1200 and a pinch of 1.5 the factor is 0.75. At an offset of
  // 20, x 75 in the pane is then 75 / 0.75 + 20 = 120 in the page, and fromPage leads back to 75.
  const factor = (paneWidth / innerWidth) * scale
  return {
    toPage: ({ x, y, width, height }: PageBox): PageBox => ({
      x: x / factor + offsetLeft,
      y: y / factor + offsetTop,
      width: width / factor,
      height: height / factor,
    }),
    fromPage: ({ x, y, width, height }: PageBox): PageBox => ({
      x: (x - offsetLeft) * factor,
      y: (y - offsetTop) * factor,
      width: width * factor,
      height: height * factor,
    }),
  }
}

function chosenElements(region: PageBox): Element[] {
  const candidates = elementsIn(region)
  // A large container around a small region passes as well, because the region is then the smaller
  // of the two. Its likeness stays low, and that keeps it from being the close match below.
  const covered = candidates.filter(element => coverage(element, region) >= LEAST_COVERAGE)
  const [best] = covered.toSorted((a, b) => likeness(b, region) - likeness(a, region))
  const isCompact = region.width <= COMPACT_PX && region.height <= COMPACT_PX
  if (best && (isCompact || likeness(best, region) >= CLOSE_MATCH)) return [best]
  const controls = covered.filter(isControl)
  // A control inside another is left out: of a label and the input in it, only the label stays.
  const outermost = controls.filter(
    element => !controls.some(other => other !== element && other.contains(element)),
  )
  if (outermost.length > 0) return outermost
  // Without a control, the innermost of all candidates are taken, even those that the region
  // hardly covers.
  return candidates.filter(element => !candidates.some(other => other !== element && element.contains(other)))
}

/** Looks at a grid of points, and at the text in the middle. */
function elementsIn({ x, y, width, height }: PageBox): Element[] {
  const found = new Set<Element>()
  // These are steps, with one point more than steps: a length of 50 has 3 steps and 4 points, and
  // 300 stops at 12 steps. Both edges are looked at.
  const [columns, rows] = [width, height].map(length =>
    Math.min(MOST_SAMPLES, Math.max(2, Math.ceil(length / SAMPLE_PX))),
  ) as [number, number]
  for (let row = 0; row <= rows; row++) {
    for (let column = 0; column <= columns; column++) {
      const [left, top] = [x + (width * column) / columns, y + (height * row) / rows]
      for (const element of document.elementsFromPoint(left, top)) found.add(element)
    }
  }
  const node = document.caretPositionFromPoint(x + width / 2, y + height / 2)?.offsetNode
  // The caret usually stands in a text node, which has no box of its own to compare, so its parent
  // is taken.
  const written = node instanceof Element ? node : node?.parentElement
  if (written) found.add(written)
  return [...found].filter(
    element => element !== document.documentElement && element !== document.body && !isOwned(element),
  )
}

function isControl(element: Element): boolean {
  const role = element.getAttribute('role')?.toLowerCase() ?? ''
  return CONTROL_TAGS.includes(element.localName) || CONTROL_ROLES.includes(role)
}

/** The shared part of the smaller of the two. */
function coverage(element: Element, region: PageBox): number {
  const box = element.getBoundingClientRect()
  const smaller = Math.min(areaOf(box), areaOf(region))
  // A box without area covers nothing, and nothing is divided by zero.
  return smaller > 0 ? sharedArea(box, region) / smaller : 0
}

/** The shared part of both together. */
function likeness(element: Element, region: PageBox): number {
  const box = element.getBoundingClientRect()
  const shared = sharedArea(box, region)
  const together = areaOf(box) + areaOf(region) - shared
  return together > 0 ? shared / together : 0
}

function sharedArea(a: PageBox, b: PageBox): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x)
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y)
  // Each side is held at 0 on its own. Two boxes apart in both directions would otherwise multiply
  // two negative lengths into a shared area.
  return Math.max(0, width) * Math.max(0, height)
}

function areaOf({ width, height }: PageBox): number {
  return width * height
}

function middleOf({ x, y, width, height }: PageBox) {
  return { x: x + width / 2, y: y + height / 2 }
}

function distanceBetween(a: { x: number; y: number }, b: { x: number; y: number }): number {
  return Math.hypot(a.x - b.x, a.y - b.y)
}

function describeTarget(element: Element, bounds: PageBox): BrowserReviewTarget {
  // biome-ignore lint/performance/useDomNodeTextContent: the user means what is to be seen
  const written = element instanceof HTMLElement ? element.innerText : element.textContent
  // An element that shows no text, such as a button with only an icon, is described by its label.
  const text =
    withSingleSpaces(written ?? '').trim() ||
    withSingleSpaces(element.getAttribute('aria-label') ?? '').trim()
  return {
    selector: selectorOf(element),
    tag: element.localName.toLowerCase().slice(0, LONGEST_ROLE),
    role: plainWord(element.getAttribute('role')) ?? '',
    text: text.slice(0, LONGEST_TARGET_TEXT),
    bounds,
  }
}

/** Finds the element again: by a name of its own, or by the way to it from the nearest element that has one. */
function selectorOf(start: Element): string {
  // Built from the element outward, so each step goes in front. A link in the second item of a
  // named list becomes `#menu > li:nth-of-type(2) > a`.
  const steps: string[] = []
  for (
    let element: Element | null = start;
    element && steps.length < LONGEST_PATH;
    element = element.parentElement
  ) {
    const name = ownName(element)
    steps.unshift(name ?? placeAmongSiblings(element))
    if (name) break
  }
  return steps.join(' > ')
}

function ownName(element: Element): string | undefined {
  const id = element.getAttribute('id')
  const testId = element.getAttribute('data-testid')
  const name = id ? `#${CSS.escape(id)}` : testId ? `[data-testid="${CSS.escape(testId)}"]` : undefined
  // A name that nobody could send back is none.
  return name && name.length <= LONGEST_REVIEW_SELECTOR / 2 ? name : undefined
}

function placeAmongSiblings(element: Element): string {
  const tag = element.localName.toLowerCase()
  // nth-of-type counts only siblings of the same tag, and from 1. An only one of its kind needs no
  // number.
  const alike = [...(element.parentElement?.children ?? [])].filter(
    ({ localName }) => localName === element.localName,
  )
  return alike.length > 1 ? `${tag}:nth-of-type(${alike.indexOf(element) + 1})` : tag
}

function findElement(selector: string): Element | null {
  try {
    return document.querySelector(selector)
  } catch {
    // querySelector throws on a selector it cannot parse. That counts as an element that has gone.
    return null
  }
}
