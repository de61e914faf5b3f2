/*
 * Passes key presses and menu choices on to the page of a single window. Taken keys and modifier
 * taps go to the window they came from, while closing a view and zooming go to the focused main
 * window, or nowhere when none has the focus.
 */
import { applicationPushes } from '../../domain/channels/application-channels'
import type { AppCommand } from '../../domain/shortcuts/command-registry'
import { ModifierDoubleTap } from '../../domain/shortcuts/modifier-tap'
import type { AppWindow } from '../../shell/app-window'
import { push } from '../../shell/channel'
import { modifiers, taken } from '../../shell/keys'
import { windows } from '../../shell/windows'

/** Sends pages the commands whose keys they cannot see. */
export function sendTakenCommands(): void {
  taken(({ window, name }) => sendAppCommand(window, name as AppCommand))
  // Each window has its own detector, so taps in two windows do not add up to a double one. The
  // weak keys let closed windows be forgotten.
  const taps = new WeakMap<AppWindow, ModifierDoubleTap>()
  modifiers(({ window, press, key }) => {
    const tap = taps.get(window) ?? new ModifierDoubleTap()
    taps.set(window, tap)
    if (!tap.feed({ press, key }, Date.now())) return
    // The search field gets the next key, wherever the keyboard was.
    window.focusPage()
    sendAppCommand(window, 'unified-search')
  })
}

/** Only a main window has views to close. */
export function requestCloseView(): void {
  const window = focusedMainWindow()
  if (window) sendAppCommand(window, 'close-view')
}

export function requestAppearanceZoom(direction: 1 | -1 | 0): void {
  const window = focusedMainWindow()
  if (window) push(window.windowId, applicationPushes.onAppearanceZoomRequested, direction)
}

export function sendAppCommand({ windowId }: AppWindow, command: AppCommand): void {
  push(windowId, applicationPushes.onAppCommandRequested, command)
}

function focusedMainWindow(): AppWindow | undefined {
  return windows('main').find(window => window.state.focused)
}
