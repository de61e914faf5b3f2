import { applicationPushes } from '../../domain/channels/application-channels'
import { placeInSight } from '../../domain/display-areas'
import type { AppWindow } from '../../shell/app-window'
import { displays } from '../../shell/desktop'
import { pauseInTyping } from '../../shell/keys'
import { openWindow, windows } from '../../shell/windows'
import type { AppPreferenceStore } from '../preferences/preference-store'
import { MAIN_PAGE } from './main-page'
import { pushToWindows } from './push-to-windows'
import { saveBounds } from './save-bounds'
import type { WindowStateStore } from './window-state-store'

/** Longer than between two words. */
const TYPING_PAUSE_MS = 1000
const DEFAULT_SIZE = { width: 1440, height: 900 }
export const SMALLEST_MAIN_WINDOW = { width: 980, height: 640 }

export async function openMainWindow(
  bounds: WindowStateStore,
  preferences: AppPreferenceStore,
): Promise<AppWindow> {
  const saved = bounds.read()
  const window = await openWindow({
    role: 'main',
    file: MAIN_PAGE,
    box: { ...DEFAULT_SIZE, ...saved },
    scale: preferences.read().appScale,
  })
  // The place was that of a smaller window otherwise, such as one beside another.
  const hasOwnSize = saved.width !== undefined && saved.height !== undefined
  keepInSight(window, hasOwnSize ? undefined : 1).catch(() => {
    // It has been closed by now.
  })
  saveBounds(window, bounds)
  window.closed(() => pushToWindows(applicationPushes.onWindowClosed, undefined))
  return window
}

async function keepInSight(window: AppWindow, least?: number): Promise<void> {
  const box = placeInSight(window.state.normalBox, await displays(), least)
  if (box) window.place(box)
}

/** A later start shows the window that is there, unless it asks for another one. */
export function answerLaterStart(words: string[], open: () => Promise<void>): void {
  const [oldest] = windows('main')
  if (!oldest) void open()
  else if (words.includes('--new-window')) void pauseInTyping(TYPING_PAUSE_MS).then(open)
  else void raiseInPause(oldest)
}

/** For what other programs want shown: it would get what the user is typing in another window. */
export async function raiseInPause(window: AppWindow): Promise<void> {
  await pauseInTyping(TYPING_PAUSE_MS)
  window.raise()
}
