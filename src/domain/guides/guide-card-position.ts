import type { GuideSide } from './product-guide'

export interface Size {
  width: number
  height: number
}

export interface Rect extends Size {
  left: number
  top: number
}

const CARD_GAP = 14
/** What stays free between the card and the edges of the window. */
const VIEWPORT_MARGIN = 12

const OPPOSITE = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const

/** The box around all rectangles that can be seen. */
export function unionGuideRects(rects: readonly Rect[]): Rect | null {
  const seen = rects.filter(({ width, height }) => width > 0 && height > 0)
  if (seen.length === 0) return null
  const left = Math.min(...seen.map(rect => rect.left))
  const top = Math.min(...seen.map(rect => rect.top))
  const right = Math.max(...seen.map(rect => rect.left + rect.width))
  const bottom = Math.max(...seen.map(rect => rect.top + rect.height))
  return { left, top, width: right - left, height: bottom - top }
}

/** Beside the target on the first side with enough room, or in the middle of the window without a target. */
export function guideCardPosition(
  target: Rect | null,
  card: Size,
  viewport: Size,
  preferred: GuideSide,
): { left: number; top: number } {
  const { left, top } = target ? besideTarget(target, card, viewport, preferred) : centred(card, viewport)
  return {
    left: clamp(left, viewport.width - card.width),
    top: clamp(top, viewport.height - card.height),
  }
}

function besideTarget(target: Rect, card: Size, viewport: Size, preferred: GuideSide) {
  const sides: GuideSide[] = [preferred, OPPOSITE[preferred], 'right', 'bottom', 'left', 'top']
  const side = sides.find(side => fitsOn(side, target, card, viewport)) ?? preferred
  const middle = {
    left: target.left + (target.width - card.width) / 2,
    top: target.top + (target.height - card.height) / 2,
  }
  switch (side) {
    case 'top':
      return { ...middle, top: target.top - card.height - CARD_GAP }
    case 'bottom':
      return { ...middle, top: target.top + target.height + CARD_GAP }
    case 'left':
      return { ...middle, left: target.left - card.width - CARD_GAP }
    case 'right':
      return { ...middle, left: target.left + target.width + CARD_GAP }
  }
}

function fitsOn(side: GuideSide, target: Rect, card: Size, viewport: Size): boolean {
  const room = {
    top: target.top,
    bottom: viewport.height - target.top - target.height,
    left: target.left,
    right: viewport.width - target.left - target.width,
  }
  const length = side === 'top' || side === 'bottom' ? card.height : card.width
  return room[side] >= length + CARD_GAP + VIEWPORT_MARGIN
}

function centred(card: Size, viewport: Size) {
  return { left: (viewport.width - card.width) / 2, top: (viewport.height - card.height) / 2 }
}

/** A card that is too large begins at the margin. */
function clamp(position: number, room: number): number {
  return Math.max(VIEWPORT_MARGIN, Math.min(position, room - VIEWPORT_MARGIN))
}
