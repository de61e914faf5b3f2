import type { AppWindow, WindowRole } from './app-window'
import type { Box } from './box'
import { launchPanel } from './chromium/native-window'
import { hasDarkTheme } from './chromium/start-chromium'
import { doesDesktopTellScheme } from './system-scheme'
import { ApplicationWindow, dismissed, openWindows } from './window/application-window'
import { changeScheme, replaceSystemScheme, type Scheme } from './window/window-page'

interface WindowOptions {
  role: WindowRole
  /** The page, as a path in the folder of pages. */
  file: string
  box: Partial<Box>
  /** The scale that the page has from its first moment on. */
  scale?: number
}

/** What Chromium draws above and below a panel's page: a strip with the page's address, and a border. */
export const PANEL_FRAME_HEIGHT = 38

/** The user has closed a panel. One that goes with the page that opened it is only closed. */
export const panelDismissed = dismissed.on

/**
 * A panel stays above the windows of all programs. It can only open while a main window has the focus, which it gives
 * back, and goes when that window's page does.
 */
export async function openWindow({ role, file, box, scale = 1 }: WindowOptions): Promise<AppWindow> {
  if (role === 'panel') return openPanel(file, box)
  const window = new ApplicationWindow(role, file)
  window.scale(scale)
  await window.launch(box)
  return window
}

async function openPanel(file: string, box: Partial<Box>): Promise<AppWindow> {
  const opener = openWindows.find(({ role, state }) => role === 'main' && state.focused)?.target
  if (!opener) throw new Error('No main window has the focus.')
  const panel = new ApplicationWindow('panel', file)
  try {
    await panel.launch(box, prepare => launchPanel(opener, file, prepare))
    if (!panel.state.open) throw new Error('The panel has gone with the page that opened it.')
  } catch (error) {
    panel.end()
    throw error
  }
  return panel
}

/** The open windows, oldest first. */
export function windows(role?: WindowRole): AppWindow[] {
  return openWindows.filter(window => (role ? window.role === role : window.role !== 'dialog'))
}

/** Reaches pages, menus and dialogs at once. */
export function setScheme(scheme: Scheme): void {
  changeScheme(scheme)
  if (scheme === 'system' && hasDarkTheme())
    void doesDesktopTellScheme().then(isTold => replaceSystemScheme(isTold ? '' : 'light'))
}
