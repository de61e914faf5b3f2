import { MARKS_ATTRIBUTE, REDACTION_ATTRIBUTE } from '../../domain/browser-automation/page-names'
import type { PageBox } from '../../domain/browser-automation/page-observation'

const BADGE_HEIGHT = 12
const BADGE_LETTER_WIDTH = 5
const BADGE_FRAME_WIDTH = 6
/** How often a badge gives way to the side before it goes down. */
const SIDE_STEPS = 6

export interface Mark {
  label: string
  box: PageBox
}

export interface Overlay {
  host: HTMLElement
  content: ShadowRoot
  masks: PageBox[]
}

let overlay: Overlay | undefined

/** Names the controls of a picture, and hides in it what is the user's alone. */
export function drawOverlay(
  masks: readonly PageBox[],
  marks: readonly Mark[] | undefined,
  bounds: PageBox,
): void {
  removeOverlay()
  overlay = createOverlay(marks ? MARKS_ATTRIBUTE : REDACTION_ATTRIBUTE)
  addMasks(masks)
  const badges = placeBadges(marks ?? [], bounds)
  for (const [index, { label, box }] of (marks ?? []).entries()) {
    overlay.content.append(
      drawnBox(box, { border: '1px solid #7894edcc', 'border-radius': '2px' }),
      badge(label, badges[index]!),
    )
  }
}

/** Covers boxes of the viewport, beside what is drawn already. */
export function addMasks(boxes: readonly PageBox[]): void {
  overlay ??= createOverlay(REDACTION_ATTRIBUTE)
  overlay.masks.push(...boxes)
  overlay.content.prepend(...boxes.map(box => drawnBox(box, { background: '#fff' })))
}

/** What has moved since by less than a pixel is still hidden. */
export function areUnderMasks(boxes: readonly PageBox[]): boolean {
  if (!overlay) return boxes.length === 0
  const { host, masks } = overlay
  return host.matches(':popover-open') && boxes.every(box => masks.some(mask => covers(mask, box)))
}

function covers(mask: PageBox, { x, y, width, height }: PageBox): boolean {
  return (
    x > mask.x - 1 &&
    y > mask.y - 1 &&
    x + width < mask.x + mask.width + 1 &&
    y + height < mask.y + mask.height + 1
  )
}

export function removeOverlay(): void {
  overlay?.host.remove()
  overlay = undefined
}

/** It lies above all the page has, dialogs included, and out of reach of its styles and scripts. */
export function createOverlay(attribute: string): Overlay {
  const host = document.createElement('div')
  host.setAttribute(attribute, '')
  style(host, {
    all: 'initial',
    display: 'block',
    position: 'fixed',
    inset: '0',
    width: '100%',
    height: '100%',
    'pointer-events': 'none',
    'z-index': '2147483647',
    // Boxes are measured in pixels of the viewport, whatever the page makes of its own.
    zoom: String(1 / document.documentElement.currentCSSZoom),
  })
  const content = host.attachShadow({ mode: 'closed' })
  host.popover = 'manual'
  document.documentElement.append(host)
  host.showPopover()
  return { host, content, masks: [] }
}

function drawnBox({ x, y, width, height }: PageBox, look: Record<string, string>): HTMLElement {
  const element = document.createElement('div')
  style(element, {
    position: 'fixed',
    'box-sizing': 'border-box',
    'pointer-events': 'none',
    left: `${x}px`,
    top: `${y}px`,
    width: `${width}px`,
    height: `${height}px`,
    ...look,
  })
  return element
}

function badge(label: string, { x, y }: PageBox): HTMLElement {
  const element = document.createElement('div')
  element.textContent = label
  style(element, {
    position: 'fixed',
    'box-sizing': 'border-box',
    'pointer-events': 'none',
    left: `${x}px`,
    top: `${y}px`,
    height: `${BADGE_HEIGHT}px`,
    padding: '0 2px',
    border: '1px solid #fff',
    'border-radius': '3px',
    background: '#5b78e0',
    color: '#fff',
    font: '600 9px/10px system-ui',
    'white-space': 'nowrap',
    'box-shadow': '0 1px 2px #0006',
  })
  return element
}

function style(element: HTMLElement, declarations: Record<string, string>): void {
  for (const [name, value] of Object.entries(declarations))
    element.style.setProperty(name, value, 'important')
}

/** Above each control where there is room, and beside the badges that are there already. */
function placeBadges(marks: readonly Mark[], bounds: PageBox): PageBox[] {
  const right = bounds.x + bounds.width
  const placed: PageBox[] = []
  for (const { label, box } of marks) {
    const width = label.length * BADGE_LETTER_WIDTH + BADGE_FRAME_WIDTH
    const above = box.y - BADGE_HEIGHT
    const below = Math.min(box.y + box.height, bounds.y + bounds.height - BADGE_HEIGHT)
    const place = {
      x: Math.max(bounds.x, Math.min(box.x, right - width)),
      y: above > bounds.y ? above : below,
      width,
      height: BADGE_HEIGHT,
    }
    const collides = () => placed.some(other => overlap(place, other))
    for (let step = 0; step < SIDE_STEPS && collides(); step++) {
      place.x = Math.min(place.x + width + 1, right - width)
    }
    if (collides()) place.y += BADGE_HEIGHT
    placed.push(place)
  }
  return placed
}

function overlap(a: PageBox, b: PageBox): boolean {
  return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height
}
