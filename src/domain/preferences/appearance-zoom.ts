/*
 * Moves the app scale and the terminal's font size along their option lists by the same number of
 * places. Each list stops at its own end, and a caller can tell by identity whether anything
 * changed.
 */
import { type AppPreferences, DEFAULT_APP_PREFERENCES } from './app-preferences'
import { APP_SCALE_OPTIONS, FONT_SIZE_OPTIONS } from './preference-options'

/** One zoom step in a direction, or back to the defaults with 0. The same record when nothing changes. */
export function appearanceZoomPreferences(preferences: AppPreferences, direction: number): AppPreferences {
  const { appScale, terminalFontSize } =
    direction === 0
      ? DEFAULT_APP_PREFERENCES
      : {
          appScale: optionAt(APP_SCALE_OPTIONS, preferences.appScale, direction),
          terminalFontSize: optionAt(FONT_SIZE_OPTIONS, preferences.terminalFontSize, direction),
        }
  const isSame = appScale === preferences.appScale && terminalFontSize === preferences.terminalFontSize
  return isSame ? preferences : { ...preferences, appScale, terminalFontSize }
}

function optionAt(options: readonly number[], current: number, direction: number): number {
  // A value outside the list has index -1, so a step of 1 or -1 leads to the first option.
  const index = options.indexOf(current) + direction
  return options[Math.min(Math.max(index, 0), options.length - 1)]!
}
