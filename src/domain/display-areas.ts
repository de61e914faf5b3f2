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

function overlap(one: Area, other: Area): number {
  const width = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x)
  const height = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y)
  return Math.max(0, width) * Math.max(0, height)
}
