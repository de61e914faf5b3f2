import { fieldsOf, isPlainRecord } from '../plain-record'
import type { BrowserReviewTarget, InspectedRegion } from './browser-review'
import type { BrowserBounds } from './browser-view'

export const MOST_REVIEW_SELECTORS = 100
export const LONGEST_REVIEW_SELECTOR = 2000
export const LONGEST_TARGET_TEXT = 240
export const LONGEST_ROLE = 100

/** A turn of the wheel over a page that is under review, in pixels of its pane. */
export interface ReviewWheel {
  x: number
  y: number
  deltaX: number
  deltaY: number
}

export interface ResolvedTarget {
  selector: string
  bounds: BrowserBounds
}

const REVIEW_ZOOM_SPEED = 0.01
const FASTEST_ZOOM_STEP = 100
const GREATEST_REVIEW_ZOOM = 3

/** How far a page is magnified after a turn of the wheel. Upwards makes it larger. */
export function nextReviewZoom(present: number, deltaY: number): number {
  const step = Math.min(FASTEST_ZOOM_STEP, Math.max(-FASTEST_ZOOM_STEP, deltaY))
  return Math.min(GREATEST_REVIEW_ZOOM, Math.max(1, present * Math.exp(-REVIEW_ZOOM_SPEED * step)))
}

/** A page may tell anything of itself. Undefined for what makes no sense. */
export function readInspectedRegion(value: unknown): InspectedRegion | undefined {
  const { targets } = fieldsOf(value)
  const read = Array.isArray(targets) ? targets.filter(isTarget) : []
  const [target] = read
  return target && { target, targets: read, highlights: read.map(({ bounds }) => bounds) }
}

export function readResolvedTargets(value: unknown): ResolvedTarget[] {
  return Array.isArray(value) ? value.filter(isResolved) : []
}

function isTarget(value: unknown): value is BrowserReviewTarget {
  if (!isPlainRecord(value) || !isResolved(value)) return false
  const { tag, role, text } = value as Record<string, unknown>
  return isText(tag, LONGEST_ROLE) && isText(role, LONGEST_ROLE) && isText(text, LONGEST_TARGET_TEXT)
}

function isResolved(value: unknown): value is ResolvedTarget {
  if (!isPlainRecord(value) || !isText(value.selector, LONGEST_REVIEW_SELECTOR)) return false
  const { x, y, width, height } = fieldsOf(value.bounds)
  return [x, y, width, height].every(Number.isFinite)
}

function isText(value: unknown, longest: number): boolean {
  return typeof value === 'string' && value.length <= longest
}
