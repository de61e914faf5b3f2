import { type Area, type Display, displayUnder, moveInside } from '../display-areas'

export const AGENT_MONITOR_MINIMUM_WIDTH = 160
export const AGENT_MONITOR_MINIMUM_HEIGHT = 60

const DEFAULT_SIZE = { width: 300, height: 360 }
const MARGIN = 16
const NO_DISPLAY: Area = { x: 0, y: 0, width: 1440, height: 900 }

/** Where the monitor stands: at its saved place as far as a display still has that, else in the top right corner. */
export function resolveAgentMonitorBounds(saved: Partial<Area>, displays: readonly Display[]): Area {
  const reference = displays.find(({ bounds }) => bounds.x === 0 && bounds.y === 0) ?? displays[0]
  const area = reference?.workArea ?? NO_DISPLAY
  const width = Math.min(saved.width ?? DEFAULT_SIZE.width, area.width)
  const height = Math.min(saved.height ?? DEFAULT_SIZE.height, area.height)

  if (saved.x !== undefined && saved.y !== undefined) {
    const wanted = { x: saved.x, y: saved.y, width, height }
    const display = displayUnder(wanted, displays)
    if (display) return moveInside(display.workArea, wanted)
  }
  return { x: area.x + area.width - width - MARGIN, y: area.y + MARGIN, width, height }
}

const SUMMARY_ROW_HEIGHT = 26
const SUMMARY_HEADING_HEIGHT = 37

/** The height of the page with one line for each machine. Of many machines, the last do not fit. */
export function agentMonitorSummaryHeight(machineCount: number): number {
  if (machineCount <= 0) return 76
  return Math.min(245, SUMMARY_HEADING_HEIGHT + SUMMARY_ROW_HEIGHT * machineCount)
}
