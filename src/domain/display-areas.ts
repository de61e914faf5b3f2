export interface Area {
  x: number
  y: number
  width: number
  height: number
}

export interface Display {
  bounds: Area
  /** Without the desktop's own panels. */
  workArea: Area
}

/** The display on which most of a window stands, if it stands on any. */
export function displayUnder<Found extends Display>(
  window: Area,
  displays: readonly Found[],
): Found | undefined {
  const covered = displays.map(({ workArea }) => overlap(workArea, window))
  const largest = Math.max(0, ...covered)
  return largest > 0 ? displays[covered.indexOf(largest)] : undefined
}

/**
 * Where a window has to go that shows less than this part of what it could, since its display may have gone, or that is
 * larger than its display.
 */
export function placeInSight(window: Area, displays: readonly Display[], least = 0.5): Area | undefined {
  const display = displayUnder(window, displays) ?? displays[0]
  if (!display) return undefined
  const inside = moveInside(display.workArea, window)
  const seen = displays.reduce((sum, { workArea }) => sum + overlap(workArea, window), 0)
  const isTooLarge = inside.width < window.width || inside.height < window.height
  // One that is seen whole stands across several displays.
  if (isTooLarge && seen < window.width * window.height) return inside
  return seen < inside.width * inside.height * least ? inside : undefined
}

export function moveInside(area: Area, wanted: Area): Area {
  const width = Math.min(wanted.width, area.width)
  const height = Math.min(wanted.height, area.height)
  return {
    x: Math.max(area.x, Math.min(wanted.x, area.x + area.width - width)),
    y: Math.max(area.y, Math.min(wanted.y, area.y + area.height - height)),
    width,
    height,
  }
}

function overlap(one: Area, other: Area): number {
  const width = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x)
  const height = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y)
  return Math.max(0, width) * Math.max(0, height)
}
