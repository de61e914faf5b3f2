import type { AppWindow } from '../../shell/app-window'
import { showHud } from '../../shell/front'

/** Names in the middle of the window where the user has got to. */
export function showNavigationHUD(window: AppWindow, title: unknown, label: unknown): void {
  showHud(window, { title: requireHUDText(title, 40), label: requireHUDText(label, 160) })
}

function requireHUDText(text: unknown, maxLength: number): string {
  if (typeof text !== 'string' || text.trim() === '' || text.length > maxLength) {
    throw new Error('Navigation HUD content is invalid.')
  }
  return text.trim()
}
