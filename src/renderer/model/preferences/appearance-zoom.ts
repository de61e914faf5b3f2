import { appearanceZoomPreferences } from '../../../domain/preferences/appearance-zoom'
import { shell } from '../state/shell-store'
import { changePreferences } from './change-preferences'

/** Makes the interface and the terminals' text larger or smaller as the menu asks. */
export function followZoomRequests(): () => void {
  return quilfen.onAppearanceZoomRequested(direction => {
    const { preferences } = shell.getState()
    const zoomed = appearanceZoomPreferences(preferences, direction)
    if (zoomed === preferences) return
    const { appScale, terminalFontSize } = zoomed
    changePreferences({ appScale, terminalFontSize })
  })
}
