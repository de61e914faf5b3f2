import type { AppWindow, WindowRole } from './app-window'
import type { Box } from './box'
import { notAvailable } from './not-available'
import { ApplicationWindow, openWindows } from './window/application-window'
import { changeScheme } from './window/window-page'

export interface WindowOptions {
  role: WindowRole
  /** The page, as a path in the folder of pages. */
  file: string
  box: Partial<Box>
  /** The scale that the page has from its first moment on. */
  scale?: number
}

export async function openWindow({ role, file, box, scale = 1 }: WindowOptions): Promise<AppWindow> {
  if (role === 'panel') notAvailable()
  const window = new ApplicationWindow(role, file)
  window.scale(scale)
  await window.launch(box)
  return window
}

/** The open windows, oldest first. */
export function windows(role?: WindowRole): AppWindow[] {
  return openWindows.filter(window => (role ? window.role === role : window.role !== 'dialog'))
}

/** Reaches pages, menus and dialogs at once. */
export function setScheme(scheme: 'system' | 'light' | 'dark'): void {
  changeScheme(scheme === 'system' ? '' : scheme)
}
