import { errorMessage } from '../../domain/error-message'
import type { AppWindow } from '../../shell/app-window'
import { openWindow, windows } from '../../shell/windows'
import type { AppPreferenceStore } from '../preferences/preference-store'
import type { WindowStateStore } from './window-state-store'

export const MAIN_PAGE = 'app/index.html'
const DEFAULT_SIZE = { width: 1440, height: 900 }
const SAVE_DELAY_MS = 250

export async function openMainWindow(
  bounds: WindowStateStore,
  preferences: AppPreferenceStore,
): Promise<void> {
  const window = await openWindow({
    role: 'main',
    file: MAIN_PAGE,
    box: { ...DEFAULT_SIZE, ...bounds.read() },
    scale: preferences.read().appScale,
  })
  saveBounds(window, bounds)
}

/** A later start shows the window that is there, unless it asks for another one. */
export function answerLaterStart(words: string[], open: () => Promise<void>): void {
  const [oldest] = windows('main')
  if (oldest && !words.includes('--new-window')) oldest.raise()
  else void open()
}

function saveBounds(window: AppWindow, bounds: WindowStateStore): void {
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
