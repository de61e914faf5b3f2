import type { Area } from '../display-areas'

const APP_DATA_GUIDE_WIDTH = 430
const APP_DATA_GUIDE_HEIGHT = 330
const APP_DATA_GUIDE_GAP = 14
/** System Settings opens at the right of the screen. */
const MACOS_SETTINGS_WINDOW_WIDTH = 720
const MARGIN = 24

/** Just left of System Settings, in the middle of the screen's height. */
export function appDataGuideBounds(workArea: Area): Area {
  const width = Math.min(APP_DATA_GUIDE_WIDTH, workArea.width - 2 * MARGIN)
  const height = Math.min(APP_DATA_GUIDE_HEIGHT, workArea.height - 2 * MARGIN)
  const besideSettings = workArea.width - MACOS_SETTINGS_WINDOW_WIDTH - width - APP_DATA_GUIDE_GAP
  return {
    x: workArea.x + Math.max(MARGIN, besideSettings),
    y: Math.round(workArea.y + Math.max(MARGIN, (workArea.height - height) / 2)),
    width,
    height,
  }
}
