import { errorMessage } from '../../domain/error-message'
import type { AppWindow } from '../../shell/app-window'
import type { WindowStateStore } from './window-state-store'

const SAVE_DELAY_MS = 250

/** Keeps the place of a window from now until it closes. */
export function saveBounds(window: AppWindow, bounds: WindowStateStore): void {
  const save = () => {
    try {
      bounds.write(window.state.normalBox)
    } catch (error) {
      // A full disk must not keep a window from closing.
      console.error('The place of the window could not be saved:', errorMessage(error))
    }
  }
  let saved = window.state.normalBox
  let timer: NodeJS.Timeout | undefined
  window.changed(() => {
    if (window.state.normalBox === saved) return
    saved = window.state.normalBox
    clearTimeout(timer)
    timer = setTimeout(save, SAVE_DELAY_MS)
  })
  window.closing(() => {
    clearTimeout(timer)
    save()
  })
}
