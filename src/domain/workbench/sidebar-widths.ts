/** What is always left to the workbench between the sidebars, in pixels. */
const WORKBENCH_MIN_WIDTH = 320

export const LEFT_RAIL_WIDTH = { min: 180, max: 480 }
export const FILE_SIDEBAR_WIDTH = { min: 240, max: 560 }

export function maxLeftRailWidth(windowWidth: number, fileSidebarWidth: number): number {
  return clamp(windowWidth - fileSidebarWidth - WORKBENCH_MIN_WIDTH, LEFT_RAIL_WIDTH)
}

export function maxFileSidebarWidth(windowWidth: number, leftRailWidth: number): number {
  return clamp(windowWidth - leftRailWidth - WORKBENCH_MIN_WIDTH, FILE_SIDEBAR_WIDTH)
}

export interface Sidebar {
  isOpen: boolean
  /** As the user left it. */
  preferredWidth: number
}

/** The widths that fit into the window. The left rail comes first; a closed sidebar keeps its preferred width. */
export function effectiveSidebarWidths(
  windowWidth: number,
  leftRail: Sidebar,
  fileSidebar: Sidebar,
): { leftWidth: number; rightWidth: number } {
  const leastRight = fileSidebar.isOpen ? FILE_SIDEBAR_WIDTH.min : 0
  const leftWidth = fitted(leftRail, maxLeftRailWidth(windowWidth, leastRight))
  const shownLeft = leftRail.isOpen ? leftWidth : 0
  return { leftWidth, rightWidth: fitted(fileSidebar, maxFileSidebarWidth(windowWidth, shownLeft)) }
}

/** A stored number in whole pixels within its bounds, or the fallback when it is no number. */
export function clampRoundedNumber(value: unknown, fallback: number, min: number, max: number): number {
  return typeof value === 'number' && Number.isFinite(value)
    ? clamp(Math.round(value), { min, max })
    : fallback
}

function fitted({ isOpen, preferredWidth }: Sidebar, maxWidth: number): number {
  return isOpen ? Math.min(preferredWidth, maxWidth) : preferredWidth
}

function clamp(value: number, { min, max }: { min: number; max: number }): number {
  return Math.min(Math.max(value, min), max)
}
