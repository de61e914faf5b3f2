/*
 * Prepares the page for a picture and checks that its masks still hold. `look` takes a snapshot,
 * settles which box to show, scrolls if need be, and only then measures controls and sensitive
 * fields for the overlay. `cover` adds masks for boxes given by the command, and `isMasked`
 * measures the sensitive fields anew and compares them with the masks drawn. These share the
 * overlay kept by the overlay module; drawing in `look` replaces it, so `cover` has to come after.
 * Boxes are in pixels of the viewport.
 */
import type { BoxSides, PageCommand } from '../../domain/browser-automation/page-command'
import {
  type BrowserPageObservation,
  NO_VISIBLE_AREA,
  type PageBox,
} from '../../domain/browser-automation/page-observation'
import { hideCursor } from './agent-cursor'
import { forgetFindings } from './command-cache'
import { resolve } from './document-state'
import { boxOf, isRendered, isSensitive, openTrees } from './element-tests'
import { nameOf } from './element-text'
import { regionWith } from './inspect'
import { type Observed, observe } from './observe'
import { addMasks, areUnderMasks, drawOverlay } from './overlay'
import { plain } from './plain-element'
import { boxAround } from './regions'
import { isOperable } from './walk'

const LOOK_PADDING = 8

interface Target {
  name: string
  /**
   * A function rather than a box, because scrolling makes an earlier measurement stale.
   */
  measure(): PageBox
  /** What has to come into view. */
  element: Element
}

/** Prepares a picture: finds its place, names the controls in it, and covers what is the user's alone. */
export function look(command: PageCommand): BrowserPageObservation {
  const { region, ref, marks, detail } = command
  if (region !== undefined && ref !== undefined) throw new Error('Look accepts at most one region or ref.')
  const isKnown =
    (marks === undefined || typeof marks === 'boolean') && (detail === undefined || detail === 'high')
  if (!isKnown) throw new Error('Invalid look options.')
  hideCursor()
  const observed = observe(command)
  const { walk, page, describe } = observed
  const target = targetOf(observed, command)
  // This may scroll, so it has to come before the padding, the choice of controls and the masks,
  // which all depend on positions.
  const box = target ? broughtIntoView(target) : viewport()
  const rect = withPadding(box)
  // Leaving out `marks` means the same as `true`. With `false` there are no badges, but sensitive
  // fields are still masked.
  const marked =
    marks === false
      ? undefined
      : walk.controls.filter(
          control =>
            isRendered(control) &&
            (isOperable(control) || walk.clickable.has(control)) &&
            hasCentreIn(control, rect),
        )
  const elements = marked?.map(describe) ?? []
  const masks = secretBoxes()
  // An empty list of marked controls is still truthy, so drawing is skipped only when marks are
  // off and there is nothing to mask.
  if (marked || masks.length > 0) {
    // `elements` runs parallel to `marked`, so the index pairs each badge with its descriptor. The
    // label is what follows the last colon of the ref.
    const badges = marked?.map((control, index) => ({
      label: elements[index]!.ref.replace(/^.*:/, ''),
      box: boxOf(control),
    }))
    drawOverlay(masks, badges, rect)
  }
  // `partial` is judged by the box before padding, since `rect` is already clipped to the viewport
  // and could not show that something is cut off.
  return {
    ...page,
    target: region === undefined && ref === undefined ? undefined : String(region ?? ref),
    name: target?.name,
    rect,
    partial: partialNote(box),
    elements,
  }
}

/** Covers what could not be masked from within. */
export function cover({ covers = [] }: PageCommand): object {
  addMasks(covers.map(boxWith))
  return {}
}

/** Whether all that must not be seen still lies under masks, which a page can move away from or remove. */
export function isMasked({ covers = [] }: PageCommand): boolean {
  // A sensitive field that has appeared or moved out from under its mask since the drawing makes
  // this false.
  return areUnderMasks([...secretBoxes(), ...covers.map(boxWith)])
}

/** Also of fields inside editable regions, and beyond the limit of controls. */
function secretBoxes(): PageBox[] {
  return openTrees()
    .flatMap(tree => [...tree.querySelectorAll('input')])
    .filter(input => isSensitive(input) && isRendered(input))
    .map(boxOf)
}

function boxWith([x, y, width, height]: BoxSides): PageBox {
  return { x, y, width, height }
}

function targetOf(observed: Observed, { region: regionRef, ref }: PageCommand): Target | undefined {
  if (regionRef !== undefined) {
    const { summary, root, controls } = regionWith(observed, regionRef)
    return { name: summary.name, measure: () => boxAround(root, controls), element: controls[0] ?? root }
  }
  if (ref === undefined) return undefined
  const element = resolve(ref)
  return { name: nameOf(element), measure: () => boxOf(element), element }
}

function broughtIntoView({ measure, element }: Target): PageBox {
  const { x, y, width, height } = measure()
  // Only a box wholly outside is scrolled to. In a viewport 800 high, one at y -50 with height 50
  // counts as outside; with height 60 it stays where it is and gets a partial note.
  const isOutside = y + height <= 0 || y >= innerHeight || x + width <= 0 || x >= innerWidth
  if (!isOutside) return { x, y, width, height }
  // Smooth scrolling would still be under way when the box is measured again below. A target
  // taller than the viewport is aligned to its start, as centring would cut off its beginning.
  plain(element).scrollIntoView({
    behavior: 'instant',
    block: height > innerHeight ? 'start' : 'center',
    inline: 'center',
  })
  // Everything lies elsewhere now.
  forgetFindings()
  return measure()
}

function viewport(): PageBox {
  return { x: 0, y: 0, width: innerWidth, height: innerHeight }
}

/**
 * Rounds outwards, then clips to the viewport: x 100.4 with width 50.2 becomes 92 to 159, a width
 * of 67. A box still out of view after scrolling leaves no area and throws.
 */
function withPadding({ x, y, width, height }: PageBox): PageBox {
  const left = Math.max(0, Math.floor(x - LOOK_PADDING))
  const top = Math.max(0, Math.floor(y - LOOK_PADDING))
  const right = Math.min(innerWidth, Math.ceil(x + width + LOOK_PADDING))
  const bottom = Math.min(innerHeight, Math.ceil(y + height + LOOK_PADDING))
  if (right <= left || bottom <= top) throw new Error(NO_VISIBLE_AREA)
  return { x: left, y: top, width: right - left, height: bottom - top }
}

function hasCentreIn(control: Element, rect: PageBox): boolean {
  const { x, y, width, height } = boxOf(control)
  const [centreX, centreY] = [x + width / 2, y + height / 2]
  return (
    centreX >= rect.x &&
    centreX <= rect.x + rect.width &&
    centreY >= rect.y &&
    centreY <= rect.y + rect.height
  )
}

function partialNote({ x, y, width, height }: PageBox): string | undefined {
  if (x >= 0 && y >= 0 && x + width <= innerWidth && y + height <= innerHeight) return undefined
  // With a viewport 800 high, a box at y -100 and 1000 high shows 100–900 of 1000.
  const first = Math.round(Math.max(0, -y))
  const last = Math.round(Math.min(height, innerHeight - y))
  return `partial: showing y ${first}–${last} of region height ${Math.round(height)}`
}
