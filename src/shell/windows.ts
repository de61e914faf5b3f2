import type { Box } from './box'
import { notAvailable } from './not-available'
import type { On } from './subscription'
import { ApplicationWindow, openWindows } from './window/application-window'
import { changeScheme } from './window/window-page'

/** The shell's own dialogs are in no list of windows. */
export type WindowRole = 'main' | 'panel' | 'dialog'

export interface WindowState {
  open: boolean
  focused: boolean
  minimised: boolean
  fullScreen: boolean
  unsaved: boolean
  box: Box
  /** The box that the window has when it is neither maximised, minimised nor full screen. */
  normalBox: Box
}

export interface AppWindow {
  /** The number of the window's page; it stays the same over reloads. */
  readonly page: number
  readonly role: WindowRole
  readonly state: Readonly<WindowState>
  raise(): void
  focusPage(): void
  place(box: Box): void
  setFullScreen(on: boolean): void
  scale(factor: number): void
  close(): void
  changed: On
  loaded: On
  closing: On
  closed: On
}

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
