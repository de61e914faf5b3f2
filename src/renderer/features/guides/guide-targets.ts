/*
 * Finds the elements that a guide step points at, by their data-guide attribute, and turns them
 * into one padded rectangle that stays within the window. The rectangle is measured anew at each
 * call, and sameGuideRect tells by its numbers whether it has moved.
 */
import { type Rect, unionGuideRects } from '../../../domain/guides/guide-card-position'
import type { GuideTarget, ProductGuideStep } from '../../../domain/guides/product-guide'

const GUIDE_SPOTLIGHT_PADDING = 6

/** The part of the window that a step points out, in pixels of the window. */
export function guideSpotlightRect({ targets, fallbackTarget }: ProductGuideStep): Rect | null {
  // The fallback counts only if none of the step's own targets gives a rectangle.
  const target = guideTargetRect(targets) ?? guideTargetRect(fallbackTarget ? [fallbackTarget] : [])
  if (!target) return null
  // Keeps a pixel from the window's edge: a target at 4 would start at -2 with its padding, and
  // starts at 1 instead.
  const left = Math.max(1, target.left - GUIDE_SPOTLIGHT_PADDING)
  const top = Math.max(1, target.top - GUIDE_SPOTLIGHT_PADDING)
  const right = Math.min(innerWidth - 1, target.left + target.width + GUIDE_SPOTLIGHT_PADDING)
  const bottom = Math.min(innerHeight - 1, target.top + target.height + GUIDE_SPOTLIGHT_PADDING)
  return { left, top, width: right - left, height: bottom - top }
}

export function sameGuideRect(a: Rect | null, b: Rect | null): boolean {
  if (!a || !b) return a === b
  return a.left === b.left && a.top === b.top && a.width === b.width && a.height === b.height
}

function guideTargetRect(targets: readonly GuideTarget[]): Rect | null {
  // An empty selector would make querySelectorAll throw.
  if (targets.length === 0) return null
  const selector = targets.map(target => `[data-guide="${target}"]`).join()
  return unionGuideRects(
    [...document.querySelectorAll<HTMLElement>(selector)]
      .flatMap(element => measuredElements(element))
      .map(element => element.getBoundingClientRect()),
  )
}

/** A list is as tall as the window allows, and only its rows are worth pointing out. */
function measuredElements(element: HTMLElement): Element[] {
  // The attribute counts even without a value. A list without rows is measured itself, so there is
  // still something to point at.
  const standsForRows = element.dataset.guideContent !== undefined && element.childElementCount > 0
  return standsForRows ? [...element.children] : [element]
}
